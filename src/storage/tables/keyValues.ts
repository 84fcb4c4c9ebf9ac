import { table } from './table.ts';

/**
 * 1 for a finished document that waits for the server, 0 for a draft, nothing when the text can't be read. SQLite takes it from the index
 * only where a query says it in these very words.
 */
export const isWaiting =
  "case when json_valid(cast(value as text)) then json_extract(cast(value as text), '$.isUnsavedButFinalized') is true end";

/**
 * Drafts, finished documents that wait for the server, and other small things to remember. An entry without a context or a document type has
 * its place all the same: storing it again replaces it.
 */
export const keyValueStorage = table({
  key: ['key', 'context', 'userDocId'],
  columns: {
    /** Stays the same on every device and in the cloud. */
    id: 'text',
    key: 'text required',
    context: 'text',
    /** The id of the user's document type. */
    userDocId: 'integer',
    /** Not ours: it only travels with the entry. */
    version: 'text',
    value: 'bytes required',
    isDeletable: 'flag',
    createdAt: 'seconds',
    updatedAt: 'seconds',
    /** Since when it lies in the bin. */
    deletedAt: 'seconds',
  },
  emptyKeysAreEqual: true,
  // All that lists and numbers tell of entries. Without it they would read every text, which may have a megabyte, whenever one is saved.
  indexes: {
    keyValueOutlines: ['context', 'deletedAt', 'userDocId', 'key', 'id', 'isDeletable', 'createdAt', 'updatedAt', { sql: isWaiting }],
  },
});

/** Entries that were deleted for good here, and still have to be deleted in the cloud. */
export const deletedKeyValueIds = table({ key: ['id'], columns: { id: 'text required' } });
