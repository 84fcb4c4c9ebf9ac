import type { Store } from '../core/store.ts';

/** The entries in the fields that a company has added to a document type, by the names of the goods move's free fields. */
export function freeFields(store: Store, entered: string | null | undefined) {
  const free = [...(store.tables.get('THeMove')?.columns ?? [])].filter(([name]) => /^a[cnd]Field/.test(name));
  const values = Object.entries<unknown>(JSON.parse(entered || '{}')).flatMap(([id, value]) => {
    const reference = store
      .row('DocumentTypeArbitraryField', { id: Number(id) })
      ?.fieldReference?.trim()
      .toLowerCase();
    const [name, column] = free.find(([each]) => each.toLowerCase() === reference) ?? [];
    return name && value !== '' ? [[name, column?.kind === 'real' ? Number(value) : value]] : [];
  });
  return Object.fromEntries(values);
}
