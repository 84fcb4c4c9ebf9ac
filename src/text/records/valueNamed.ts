/** The value of the field that a company's settings name, in capital or small letters; undefined when the record has no such field. */
export function valueNamed(record: object, name: string): unknown {
  const wanted = name.trim().toLowerCase();
  return Object.entries(record).find(([field]) => field.toLowerCase() === wanted)?.[1];
}
