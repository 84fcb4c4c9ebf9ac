import { GetTMnDocumentsCountQuery } from '../files/documents.generated.ts';
import { readStatuses } from '../files/statuses.ts';
import { UnfiscalizedDocCountQuery } from '../fiscal/fiscal.generated.ts';
import { UnlinkedDocumentCountQuery } from '../moves/moves.generated.ts';
import { useAnswers } from '../server/answers.ts';
import { answerKey, handledQuery, unnoticed } from '../server/handled.ts';
import type { Operation } from '../server/operation.ts';
import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { WorkflowTasksCountQuery } from '../tasks/workflow.generated.ts';
import type { Feature } from './kinds.ts';

/** An answer whose only field is the number. */
type NumberAnswer = Record<string, number>;

/** A question for `useQuery`. Nobody is told when it fails: then there is just no number. */
function counted<Variables extends object>(operation: Operation<NumberAnswer, Variables>, variables: Variables) {
  const ask = () => handledQuery(operation as Operation<NumberAnswer, object>, variables, unnoticed);
  return { queryKey: ['count', ...answerKey(operation, variables)], queryFn: async () => Object.values(await ask())[0] ?? 0 };
}

export type Counted = ReturnType<typeof counted>;

/** Asks for the numbers on the screen again. */
export const recount = () => useAnswers.getState().client.invalidateQueries({ queryKey: ['count'] }, { cancelRefetch: false });

/** The number of documents of a type that somebody has to see to; its button shows it. */
export function waitingDocuments(feature: Feature, type: DocumentType): Counted | undefined {
  if (feature !== 'List') return;
  const documentTypeId = type.id;
  const dmsAcStatusIn = readStatuses(type.dmsAcStatusIn);
  switch (type.functionality) {
    case 'WORK_FLOW_TASKS':
      return counted(WorkflowTasksCountQuery, {});
    case 'INVOICES':
      return counted(UnfiscalizedDocCountQuery, { docId: type.id });
    case 'TMN_DOCUMENTS_CLASSIFICATION_QUEUE':
      return counted(GetTMnDocumentsCountQuery, { documentTypeId, dmsAcStatusIn, showOnlyDMSDocumentsAssignedToMe: false });
    case 'TMN_DOCUMENTS_DIRECT':
      if (!type.allowDMSConfirmation) return;
      return counted(GetTMnDocumentsCountQuery, {
        documentTypeId,
        dmsAcStatusIn,
        showOnlyDMSDocumentsAssignedToMe: type.showOnlyDMSDocumentsAssignedToMe ?? false,
      });
  }
}

/** The documents from which none was made yet. */
export const unlinkedDocuments = ({ id, showNumberOfUnlinkedDocuments }: DocumentTypePair): Counted | undefined =>
  showNumberOfUnlinkedDocuments ? counted(UnlinkedDocumentCountQuery, { documentTypePairId: id }) : undefined;
