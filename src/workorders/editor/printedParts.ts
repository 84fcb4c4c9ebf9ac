import type { DocumentType } from '../../session/user.ts';
import { memory } from '../../storage/small/memory.ts';

type Settings = Pick<DocumentType, 'id' | 'workOrderPrintSpecificationDuration'>;

const keyOf = ({ id }: Settings) => `prints_specification_${id}`;

/** Whether the printed work order tells how long who worked. The document type says so, until the user wants it otherwise for this session. */
export const printsSpecification = (type: Settings): boolean =>
  (memory.get(keyOf(type)) as boolean | undefined) ?? type.workOrderPrintSpecificationDuration;

export const setPrintsSpecification = (type: Settings, value: boolean) => memory.set(keyOf(type), value);
