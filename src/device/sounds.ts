/** Frequency in hertz and length in milliseconds, one note after the other. */
type Melody = readonly (readonly [frequency: number, milliseconds: number])[];

let speaker: AudioContext | undefined;

/** Before the first sound is due: starting takes the device a moment. */
export function prepareSounds() {
  // Browsers without sound, and tests.
  if (typeof AudioContext !== 'undefined') speaker ??= new AudioContext();
}

function play(melody: Melody, volume: number) {
  prepareSounds();
  if (!speaker) return;
  void speaker.resume();
  const note = speaker.createOscillator();
  const gain = speaker.createGain();
  note.type = 'square';
  gain.gain.value = volume;
  note.connect(gain).connect(speaker.destination);
  let time = speaker.currentTime;
  note.start(time);
  for (const [frequency, milliseconds] of melody) {
    note.frequency.setValueAtTime(frequency, time);
    time += milliseconds / 1000;
  }
  note.stop(time);
}

/** What a worker hears of his scans while he looks elsewhere. */
export const beep = {
  success: () => play([[1800, 80]], 0.1),
  error: () =>
    play(
      [
        [400, 120],
        [300, 180],
      ],
      0.2,
    ),
};

/** Heard across the room. */
export const alert = {
  success: () =>
    play(
      [
        [880, 120],
        [1175, 120],
        [1760, 240],
      ],
      0.3,
    ),
  criticalFailure: () =>
    play(
      [
        [900, 200],
        [600, 200],
        [900, 200],
        [600, 200],
        [900, 200],
        [600, 200],
      ],
      0.6,
    ),
};
