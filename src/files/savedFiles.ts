import type { SavedFilesQueryVariables } from './savedFiles.generated.ts';

/** A number that no file belongs to. Most files have neither a work nor an id of one, and a condition without a value would find all of those. */
const nothing = { workOrderItemWorkId: -1, uniqueClientId: 'ffffffff-ffff-ffff-ffff-ffffffffffff' };

/** The files of a work on a work order: by its number, and by the id under which they were sent before it had one. */
export const filesOfWork = (workOrderItemWorkId: number, uniqueClientId?: string): SavedFilesQueryVariables => ({
  workOrderItemWorkId: workOrderItemWorkId || nothing.workOrderItemWorkId,
  uniqueClientId: uniqueClientId || nothing.uniqueClientId,
});
