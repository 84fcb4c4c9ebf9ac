// The parts of a browser that unit tests need: its stores, its workers and its channels.
import 'fake-indexeddb/auto';
import { Worker as Thread } from 'node:worker_threads';

const values = new Map<string, string>();

/** localStorage names its entries as own properties; a proxy does the same over a map. */
globalThis.localStorage = new Proxy({} as Storage, {
  get: (_, name) =>
    ({
      getItem: (key: string) => values.get(key) ?? null,
      setItem: (key: string, value: string) => void values.set(key, value),
      removeItem: (key: string) => void values.delete(key),
      clear: () => values.clear(),
    })[String(name)],
  ownKeys: () => [...values.keys()],
  getOwnPropertyDescriptor: (_, name) => ({ value: values.get(String(name)), enumerable: true, configurable: true }),
});

/** In a thread of Node's, with the few names that our workers use. */
class WebWorker {
  onmessage?: (event: { data: unknown }) => void;
  onerror?: (event: { message: string; preventDefault(): void }) => void;
  readonly #thread: Thread;

  constructor(file: URL) {
    const script = `
      const { parentPort } = require('node:worker_threads');
      globalThis.postMessage = (data) => parentPort.postMessage(data);
      globalThis.addEventListener = (name, listener) => parentPort.on(name, (data) => listener({ data }));
      import('${file.href}');`;
    this.#thread = new Thread(script, { eval: true });
    this.#thread.on('message', (data) => this.onmessage?.({ data }));
    this.#thread.on('error', ({ message }: Error) => this.onerror?.({ message, preventDefault() {} }));
  }

  postMessage(data: unknown) {
    this.#thread.postMessage(data);
  }

  terminate() {
    void this.#thread.terminate();
  }
}

globalThis.Worker = WebWorker as unknown as typeof Worker;

/** No files yet. */
const folder = { removeEntry: async () => {} };
Object.defineProperty(navigator, 'storage', { value: { getDirectory: async () => folder } });
