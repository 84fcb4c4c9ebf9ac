/** Codebooks whose changes open lists want to hear of: customers, and the documents of document management. */
export type Codebook = 'THeSetSubj' | 'TMnDocuments';

type Listener = () => void;
const listeners: Record<Codebook, Set<Listener>> = { THeSetSubj: new Set(), TMnDocuments: new Set() };

/**
 * Tells open lists that a codebook has changed on the server. They hear of it once the caller's own work is done; nothing is kept for
 * lists that open later.
 */
export function announceCodebookChange(codebook: Codebook) {
  for (const listener of listeners[codebook]) {
    queueMicrotask(() => {
      if (listeners[codebook].has(listener)) listener();
    });
  }
}

/** Hears when a codebook changes; call the answer to stop listening. */
export function onCodebookChange(codebook: Codebook, listener: Listener): () => void {
  listeners[codebook].add(listener);
  return () => void listeners[codebook].delete(listener);
}
