import type { TextKey } from './texts.ts';

/** Why something can't be done. The user reads it as `byKey(refusal, ...values)`. */
export interface Refusal {
  refusal: TextKey;
  values?: string[];
}
