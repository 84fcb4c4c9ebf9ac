import { announceCodebookChange } from '../storage/erp/codebookEvents.ts';
import { keepRecord } from '../storage/erp/keepRecord.ts';
import type { Customer } from './customer.ts';

/** Shows a customer who was just added or changed in the open lists, also in those that come from the device. */
export async function showInLists(customer: Customer): Promise<void> {
  await keepRecord('subjects', customer);
  announceCodebookChange('THeSetSubj');
}
