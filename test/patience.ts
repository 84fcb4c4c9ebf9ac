/** In milliseconds: so long a test waits for something to appear. A busy machine is no mistake of the app; this one has other work to do too. */
export const patience = 120_000;
