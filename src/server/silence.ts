/** In milliseconds: so long people wait while the server says nothing. No veil lasts longer than a minute. */
export const patience = 50_000;

/** In milliseconds, for the app's own work: it holds up what comes after it, and is tried again. */
export const shortPatience = 15_000;

/** In milliseconds: so long a customer at the till waits for each thing that a sale can do without. */
export const customersPatience = 3000;

/** A server may gather a codebook for minutes, and a slow line needs minutes for a file. */
export const longPatience = 300_000;

/** In milliseconds: so far the clocks of device and server may be apart. What was saved without an answer is looked for by its time. */
export const clockTolerance = 10 * 60_000;

/** In bytes a millisecond. */
const slowLine = 25;

/** How long a request of this size may go without an answer: before that, it has to get there. */
export const patienceFor = (size: number, least = patience) =>
  Math.min(Math.max(least, Math.min(least, shortPatience) + size / slowLine), longPatience);

/** Its signal ends a request when the server has said nothing for so many milliseconds. What comes slowly is no silence. */
export function watchSilence(milliseconds: number) {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout>;
  const begin = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(new DOMException('The server is silent', 'TimeoutError')), milliseconds);
  };
  begin();
  return {
    signal: silence.signal,
    /** The same response, of which every piece counts. */
    brokenBy(response: Response): Response {
      begin();
      // Chrome gives it a body too, with which nobody may make such a response.
      if (response.status === 204) return response;
      const transform = (piece: Uint8Array, reader: TransformStreamDefaultController<Uint8Array>) => {
        begin();
        reader.enqueue(piece);
      };
      return new Response(response.body?.pipeThrough(new TransformStream({ transform })), response);
    },
    end: () => clearTimeout(timer),
  };
}
