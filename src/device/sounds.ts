/** Frequency in hertz and length in milliseconds, one note after the other. */
type Melody = readonly (readonly [frequency: number, milliseconds: number])[];

/**
 * Plays beside the app's own work. Nothing that opens the speaker itself, as an AudioContext does: that halts the app for up to a second, just
 * when the first scan is to be seen.
 */
function sound(melody: Melody, volume: number) {
  let player: HTMLAudioElement | undefined;
  const start = () => {
    player ??= new Audio(URL.createObjectURL(record(melody, volume)));
    player.currentTime = 0;
    // Browsers are silent until the user has touched the page.
    void player.play().catch(() => undefined);
  };
  return () => {
    // The scanned line is drawn first, then heard. Tests have no sound.
    if (typeof Audio !== 'undefined') requestAnimationFrame(() => setTimeout(start));
  };
}

const samplesPerSecond = 22050;

/** The notes as a WAV file with one byte for each sample. */
function record(melody: Melody, volume: number): Blob {
  const samples = melody.flatMap(([frequency, milliseconds]) =>
    Array.from({ length: (milliseconds * samplesPerSecond) / 1000 }, (_, place) => {
      const isUp = Math.floor((place * frequency * 2) / samplesPerSecond) % 2 === 1;
      return 128 + (isUp ? 127 : -127) * volume;
    }),
  );
  const format = [Uint32Array.of(16), Uint16Array.of(1, 1), Uint32Array.of(samplesPerSecond, samplesPerSecond), Uint16Array.of(1, 8)];
  const { length } = samples;
  const content = ['RIFF', Uint32Array.of(36 + length), 'WAVEfmt ', ...format, 'data', Uint32Array.of(length), Uint8Array.from(samples)];
  return new Blob(content, { type: 'audio/wav' });
}

/** Sounds that tell workers how a scan went while they look elsewhere. */
export const beep = {
  success: sound([[1800, 80]], 0.1),
  error: sound(
    [
      [400, 120],
      [300, 180],
    ],
    0.2,
  ),
};

/** Sounds that are heard across the room. */
export const alert = {
  success: sound(
    [
      [880, 120],
      [1175, 120],
      [1760, 240],
    ],
    0.3,
  ),
  criticalFailure: sound(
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
