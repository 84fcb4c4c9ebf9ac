import { DatabaseSync } from 'node:sqlite';
import { schemaVersion, tables } from '../../src/storage/schema.ts';
import { tableDefinition } from '../../src/storage/tables/definitions.ts';
import { parcelPicture } from '../articles/parcelPicture.ts';
import { dayAt } from '../core/days.ts';
import { type Domain, refuse } from '../core/domain.ts';
import type { ApplicationUser, SavedFile } from '../core/rows.generated.ts';
import type { Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { zip } from '../core/zip.ts';
import { fileAnswer } from './fileAnswer.ts';

/** Files that the app sends: pictures of what was done, and databases of devices with a problem. */
export const savedFiles: Domain = {
  tables: {
    SavedFile: { indexes: ['workOrderItemWorkId', 'uniqueClientId', 'workOrderId', 'uploadedByUserId'] },
    SavedFileContent: { indexes: ['fileId'] },
  },

  resolvers: {
    BaseQuery: {
      savedFiles: (_, { where, order }, { store, user }) =>
        store.rows('SavedFile', { where: { and: [where ?? {}, visibleTo(store, user)] }, order }),
      savedFilesPaged: (_, { where, order }, { store, user }) =>
        store.page('SavedFile', { where: { and: [where ?? {}, visibleTo(store, user)] }, order }),
      selvardWorkOrderSavedFiles: (_, { where }, { store }) =>
        store.rows('SavedFile', { where: { and: [where ?? {}, { workOrderId: { neq: null } }] } }),
    },

    BaseMutation: {
      createSavedFile: (_, { file }, { store, user }) => {
        const { name, description, contentType, uniqueClientId, isProblemSubmission, savedFileProperty, savedFilePropertyValue } = file;
        if (!file.data?.length) return refuse('Datoteka je prazna.');
        const workOrderItemWorkId = savedFileProperty === 'workOrderItemWorkId' ? Number(savedFilePropertyValue) : undefined;
        return keepSavedFile(store, file.data, {
          name,
          description,
          contentType,
          uniqueClientId,
          isProblemSubmission,
          workOrderItemWorkId,
          isPrivate: !uniqueClientId && !workOrderItemWorkId,
          uploadedByUserId: user.id,
          createdBy: user.userName,
          createdOn: new Date().toISOString(),
        });
      },
      deleteSavedFile: (_, { fileId }, { store, user }) => {
        const removed = store.remove('SavedFile', { and: [{ id: fileId }, visibleTo(store, user)] });
        if (removed) store.remove('SavedFileContent', { fileId });
        return removed;
      },
    },
  },

  routes: {
    'GET /api/SavedFile/Preview': {
      answer({ store, user, url }) {
        const file = store.row('SavedFile', { and: [{ id: Number(url.searchParams.get('id')) }, visibleTo(store, user)] });
        return fileAnswer(file && store.row('SavedFileContent', { fileId: file.id })?.content, file?.contentType);
      },
    },
  },

  examples: {
    SavedFiles: (store) => ({ workOrderItemWorkId: store.row('SavedFile', { workOrderItemWorkId: { gt: 0 } })?.workOrderItemWorkId }),
    SelvardWorkOrderItemSavedFiles: (store) => ({ workOrderId: store.row('SavedFile', { workOrderId: { neq: null } })?.workOrderId }),
    GetProblemSubmissionFiles: (store) => ({ userId: store.row('ApplicationUser', { userName: 'demo' })?.id }),
    AddSavedFile: () => ({ file: { data: [255, 216], name: 'Krov.jpg', contentType: 'image/jpeg', maxDim: 1024, publicImage: false } }),
    RemoveSavedFile: (store) => ({ fileId: store.row('SavedFile', {})?.id }),
  },

  seed({ store, random, today }) {
    const content = parcelPicture('RADOVI');
    for (const work of random.some(store.rows('SelvardWorkOrderItemWorkWithoutFilesReturnDto'), 15))
      keepSavedFile(store, content, {
        name: 'Nakon popravka.png',
        contentType: 'image/png',
        workOrderItemWorkId: work.id,
        createdOn: work.date,
      });

    const database = zip({ 'db.sqlite': emptyDatabase() });
    const problems = { demo: 'Popis narudžbi ostaje prazan nakon osvježavanja.', prodaja: 'Izvanmrežni dokument ne može se poslati.' };
    for (const { id, userName } of store.rows('ApplicationUser', { where: { userName: Object.keys(problems) } }))
      keepSavedFile(store, database, {
        name: `user-database-${id}-device-${random.uuid()}.zip`,
        description: problems[userName as keyof typeof problems],
        contentType: 'application/zip',
        isProblemSubmission: true,
        isPrivate: true,
        uploadedByUserId: id,
        createdBy: userName,
        createdOn: dayAt(today, -random.between(1, 30), 14),
      });
  },
};

export function keepSavedFile(store: Store, content: Uint8Array | number[], file: Partial<SavedFile>): SavedFile {
  const kept = store.insert('SavedFile', file);
  store.insert('SavedFileContent', { fileId: kept.id, content });
  return kept;
}

/** Colleagues see the files of a work; a copy of somebody's database is for its owner and for administrators. */
function visibleTo(store: Store, user: ApplicationUser): Where {
  const isAdmin = store.row('ApplicationUserRole', { userId: user.id, name: 'Admin' });
  return isAdmin ? {} : { or: [{ uploadedByUserId: user.id }, { isPrivate: false }] };
}

/** As a new device has it. */
function emptyDatabase(): Uint8Array {
  const database = new DatabaseSync(':memory:');
  for (const [name, table] of Object.entries(tables)) database.exec(tableDefinition(name, table));
  database.exec(`PRAGMA user_version = ${schemaVersion}`);
  const file = database.serialize();
  database.close();
  return file;
}
