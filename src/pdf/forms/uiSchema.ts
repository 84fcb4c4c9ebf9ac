/** How a company wants its form shown: options, and for some fields options of their own under the field's name. */
export type FieldLook = Record<string, unknown>;

/** What is said for a whole group holds for each of its fields, whatever these say themselves. */
export function lookOf(field: string, look: FieldLook): FieldLook {
  const own = look[field];
  return own && typeof own === 'object' ? { ...own, ...look } : look;
}
