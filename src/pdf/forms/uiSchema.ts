/** How a company wants its form shown: options, and for some fields options of their own under the field's name. */
export type FieldLook = Record<string, unknown>;

/** The options of one field. Those of its group go before its own. */
export function lookOf(field: string, look: FieldLook): FieldLook {
  const own = look[field];
  return own && typeof own === 'object' ? { ...own, ...look } : look;
}
