/** What a record has in the field that a company's settings name, in whatever letters; undefined when it has no such field. */
export function valueNamed(record: object, name: string): unknown {
  const wanted = name.trim().toLowerCase();
  return Object.entries(record).find(([field]) => field.toLowerCase() === wanted)?.[1];
}
