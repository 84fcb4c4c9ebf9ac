/*
 * Answers the queries and mutations for a shipyard's work orders, where an order has items, and an
 * item has tasks and works. Status travels upwards: a change to a work or the finish button calls
 * setStatus, which writes the item, derives the order's status from all its items and copies that
 * back to them as workOrderStatus. Ticking a task only refreshes the item's unfinishedItems and
 * leaves the status alone. Both copies must be renewed with their source, because the queries read
 * them directly.
 */
import { createOnce, type Domain, refuse } from '../core/domain.ts';
import type {
  SelvardWorkOrderItemWorkMaterialInputDtoInput,
  SelvardWorkOrderItemWorkWithoutFilesReturnDto,
} from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { seedShipyard } from './shipyardSeeds.ts';

type Work = SelvardWorkOrderItemWorkWithoutFilesReturnDto;

/** The work orders of a shipyard that has its own way of working: items by kind of work, each with tasks and works. */
export const shipyard: Domain = {
  tables: {
    SelvardLocalWorkOrderReturnDto: {
      relations: { project: { projectName: 'name' }, subject: { subjectLongName: 'longName' } },
      indexes: ['id'],
    },
    SelvardWorkOrderItemItem: { relations: { item: { itemName: 'name' } }, indexes: ['workOrderItemId'] },
    SelvardWorkOrderItemWorkWithoutFilesReturnDto: {
      relations: { materialUsageDetails: { id: 'workId' } },
      indexes: ['workOrderItemId'],
    },
    SelvardUserMobileWorkOrderItemDto: { indexes: ['userId', 'workOrderId'] },
  },

  resolvers: {
    BaseQuery: {
      selvardUserWorkOrders: (_, { where, ...selection }, { store, user }) => {
        // An order doesn't name its workers; its items do. The user's orders are therefore found
        // through the items assigned to them.
        const own = store.rows('SelvardUserMobileWorkOrderItemDto', { where: { userId: user.id } }).map(({ workOrderId }) => workOrderId);
        return store.page('SelvardLocalWorkOrderReturnDto', { ...selection, where: { and: [where ?? {}, { id: own }] } });
      },
      // The filter uses the order's status, not the item's own, so a finished item stays listed
      // while its order is still in progress.
      selvardUserWorkOrderItems: (_, { where, ...selection }, { store }) =>
        store.page('SelvardUserMobileWorkOrderItemDto', {
          ...selection,
          where: { and: [where ?? {}, { workOrderStatus: ['NOT_DONE', 'IN_PROGRESS'] }] },
        }),
      selvardWorkOrderItemStatus: (_, { id }, { store }) => itemWith(store, id).status,
    },

    BaseMutation: {
      // The id that came with the work is dropped before inserting, and the materials are split
      // off because they are rows of another table.
      createSelvardWorkOrderItemWork: (_, { work: { id: _id, materialUsages, ...work } }, { store }) => {
        // Called only for its refusal, so that nothing is written for an item that doesn't exist.
        itemWith(store, work.workOrderItemId);
        createOnce(store, 'SelvardWorkOrderItemWorkWithoutFilesReturnDto', { uniqueClientId: work.uniqueClientId }, () => {
          const created = store.insert('SelvardWorkOrderItemWorkWithoutFilesReturnDto', work);
          useMaterials(store, created, materialUsages);
          // Its pictures were sent before it had a number.
          const { uniqueClientId } = work;
          // Without a uniqueClientId there is nothing to tie the pictures by, so no file is
          // touched.
          if (uniqueClientId) store.update('SavedFile', { uniqueClientId }, { workOrderItemWorkId: created.id });
          return created;
        });
        // This stands outside the callback of createOnce and so doesn't depend on whether a row
        // was inserted. Work on an item that was DONE opens it again.
        setStatus(store, work.workOrderItemId, 'IN_PROGRESS');
        return true;
      },
      updateSelvardWorkOrderItemWork: (_, { work: { id, materialUsages, ...changes } }, { store }) => {
        const changed = store.update('SelvardWorkOrderItemWorkWithoutFilesReturnDto', { id }, changes);
        if (changed) useMaterials(store, changed, materialUsages);
        return !!changed;
      },
      deleteSelvardWorkOrderItemWork: (_, { work: { id, workOrderItemId } }, { store }) => {
        store.remove('SelvardWorkOrderItemWorkMaterialReturnDto', { workId: id });
        const isRemoved = store.remove('SelvardWorkOrderItemWorkWithoutFilesReturnDto', { id }) > 0;
        // The status is worked out after the removal, because statusByWorks looks at what is left:
        // when the last work is gone, the item returns to NOT_DONE.
        if (isRemoved) setStatus(store, workOrderItemId, statusByWorks(store, workOrderItemId));
        return isRemoved;
      },
      toggleSelvardWorkOrderItemItemFinished: (_, { id }, { store }) => {
        const task = store.row('SelvardWorkOrderItemItem', { id }) ?? refuse('Zadatak ne postoji.');
        const { workOrderItemId } = task;
        const toggled = store.update('SelvardWorkOrderItemItem', { id }, { finished: !task.finished });
        // Counted after the update, so the toggled task is already included: with 3 unfinished,
        // ticking one stores 2.
        const unfinishedItems = store.count('SelvardWorkOrderItemItem', { where: { workOrderItemId, finished: false } });
        store.update('SelvardUserMobileWorkOrderItemDto', { id: workOrderItemId }, { unfinishedItems });
        return toggled;
      },
      // The app's one button finishes an item and opens it again.
      markSelvardWorkOrderItemAsFinished: (_, { id }, { store }) =>
        setStatus(store, id, itemWith(store, id).status === 'DONE' ? statusByWorks(store, id) : 'DONE'),
    },

    SelvardWorkOrderItemWorkWithoutFilesReturnDto: {
      materialUsages: ({ id }, _, { store }) => store.rows('SelvardWorkOrderItemWorkMaterialReturnDto', { where: { workId: id } }),
    },
  },

  examples: {
    // The time is an ISO 8601 duration, here two hours and a half.
    SelvardAddWork: (store) => ({ work: { workOrderItemId: openItem(store), time: 'P0W0DT2H30M0S', date: new Date().toISOString() } }),
    SelvardUpdateWork: (store) => ({ work: someWork(store) }),
    SelvardDeleteWork: (store) => ({ work: someWork(store) }),
    GetSelvardWorkOrderAllItems: (store) => {
      const item = store.row('SelvardUserMobileWorkOrderItemDto', {});
      return { userId: item?.userId, workOrderId: item?.workOrderId };
    },
    GetSelvardUserWorkOrderItems: (store) => ({ userId: store.row('ApplicationUser', { userName: 'demo' })?.id }),
  },

  seed: seedShipyard,
};

const openItem = (store: Store) => store.row('SelvardUserMobileWorkOrderItemDto', { status: 'NOT_DONE' })?.id;

function someWork(store: Store) {
  const { id, workOrderItemId, time, date } = store.row('SelvardWorkOrderItemWorkWithoutFilesReturnDto', {}) ?? {};
  return { id, workOrderItemId, time, date };
}

const itemWith = (store: Store, id: number) =>
  store.row('SelvardUserMobileWorkOrderItemDto', { id }) ?? refuse('Stavka radnog naloga ne postoji.');

/**
 * One work is enough to count as begun. DONE is never the answer, as works alone don't finish an
 * item.
 */
const statusByWorks = (store: Store, workOrderItemId: number) =>
  store.row('SelvardWorkOrderItemWorkWithoutFilesReturnDto', { workOrderItemId }) ? 'IN_PROGRESS' : 'NOT_DONE';

/** The work order follows its items, unless it has been invoiced. */
function setStatus(store: Store, id: number, status: 'NOT_DONE' | 'IN_PROGRESS' | 'DONE') {
  const { workOrderId } = store.update('SelvardUserMobileWorkOrderItemDto', { id }, { status }) ?? {};
  const siblings = store.rows('SelvardUserMobileWorkOrderItemDto', { where: { workOrderId: { eq: workOrderId } } });
  // The siblings were read after the update and include this item. DONE, DONE and NOT_DONE make
  // the order IN_PROGRESS; only when all are DONE does it become DONE.
  const isUniform = siblings.every((item) => item.status === status);
  const workOrderStatus = isUniform ? status : 'IN_PROGRESS';
  // For an invoiced order the condition matches no row, so the copies on its items stay as they
  // were too.
  if (store.update('SelvardLocalWorkOrderReturnDto', { id: workOrderId, status: { neq: 'INVOICED' } }, { status: workOrderStatus }))
    store.update('SelvardUserMobileWorkOrderItemDto', { workOrderId }, { workOrderStatus });
  return status;
}

/** Replaces what the work used; materials that aren't given stay. */
function useMaterials(store: Store, { id }: Work, usages: SelvardWorkOrderItemWorkMaterialInputDtoInput[] | null | undefined) {
  // No list means no change, while an empty list removes all materials of the work.
  if (!usages) return;
  store.remove('SelvardWorkOrderItemWorkMaterialReturnDto', { workId: id });
  for (const { materialId, quantity } of usages) {
    const material = store.row('SelvardMaterialReturnDto', { id: materialId }) ?? refuse('Materijal ne postoji.');
    // Name and unit are copied into the usage, so it can be shown without looking up the material.
    const { name: materialName, unitOfMeasure } = material;
    store.insert('SelvardWorkOrderItemWorkMaterialReturnDto', { workId: id, materialId, materialName, unitOfMeasure, quantity });
  }
}
