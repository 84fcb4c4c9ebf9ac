import { type Known, stepOf } from '../../files/document/document.ts';
import { amountText, dayText } from '../../files/document/fields.ts';
import { enteredIn, isMarked } from '../../files/document/searching.ts';
import { GetTMnDocumentsQuery } from '../../files/documents.generated.ts';
import { type Rows, serverRows } from '../../server/rows.ts';
import type {
  GetTMnDocumentsQueryVariables,
  GetTMnDocumentsQuery_tMnDocumentsWithStatus_nodes as ServerRow,
} from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { CompanySettings } from '../../session/user.ts';
import { suffix } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import type { Seen } from '../approval/verdict.ts';
import { keyAndInvoice } from '../documentNames.ts';

export type ArchiveRow = ServerRow & { document: NonNullable<ServerRow['document']> };

/** The documents of one partner, without the one that the user came from. */
export interface OfPartner {
  acSubject: string;
  except?: number;
}

export interface ArchiveRows extends Rows<ArchiveRow> {
  /** The document after this one in the list as the server has it now, also if this one has left it; the one before when none follows. */
  next: (anQid: number, search: string) => Promise<ArchiveRow | undefined>;
}

/** The server may answer more than was asked for. */
export function archiveRows(variables: GetTMnDocumentsQueryVariables, partner?: OfPartner): ArchiveRows {
  const rows = serverRows(GetTMnDocumentsQuery, variables);
  const code = partner?.acSubject.trim().toLowerCase();
  const isWanted = (row: ServerRow): row is ArchiveRow =>
    !!row.document && (!partner || (row.document.anQid !== partner.except && row.document.acSubject?.trim().toLowerCase() === code));
  return {
    key: [...rows.key, partner?.except],
    async load(wanted) {
      let page = await rows.load(wanted);
      // An empty page would look like the end.
      while (page.end && !page.rows.some(isWanted)) page = await rows.load({ ...wanted, after: page.end });
      return { ...page, rows: page.rows.filter(isWanted) };
    },
    async next(anQid, search) {
      const towards = async (sortDirection: 'ASC' | 'DESC') => {
        const beyond = { document: { anQid: sortDirection === 'ASC' ? { gt: anQid } : { lt: anQid } } };
        const where = variables.where ? { and: [variables.where, beyond] } : beyond;
        const page = await archiveRows({ ...variables, sortDirection, where }, partner).load({ search, first: 1 });
        return page.rows[0];
      };
      const isRising = variables.sortDirection === 'ASC';
      return (await towards(isRising ? 'ASC' : 'DESC')) ?? towards(isRising ? 'DESC' : 'ASC');
    },
  };
}

interface Said {
  label: string;
  text: string;
}

/** The fields of a document as the list shows them. */
export function rowFields({ document }: { document: Pick<Known['document'] & object, 'tMnDocumentMetaData'> }) {
  const find = (name: string) => document.tMnDocumentMetaData?.find((each) => each?.anClassificationMetaQ?.acVarName === name);
  const value = (name: string) => enteredIn(find(name)?.acValue);
  const shown = (name: string, text: string | undefined, label: TextKey): Said | undefined =>
    text === undefined ? undefined : { label: find(name)?.anClassificationMetaQ?.acDisplayName?.trim() || byKey(label), text };
  return {
    invoiceNumber: value('acDoc1'),
    date: shown('adDateDoc1', dayText(value('adDateDoc1')), 'adDateDoc1'),
    due: shown('adDateDue', dayText(value('adDateDue')), 'currencyDate'),
    total: shown('anXMLTotal', amountText(value('anXMLTotal')), 'total_gross'),
    paid: isMarked(value('acPaid')) ? shown('acPaid', '', 'paid')?.label : undefined,
  };
}

/** What a verdict from the list counts for. */
export const seenIn = (rows: readonly ArchiveRow[]): Seen =>
  new Map(rows.map(({ document }) => [document.anQid, (now) => !!now.document && standInList(now.document) === standInList(document)]));

/** The step that a document had reached when the list was loaded. */
export function stepInList(document: Known['document'] & object): string {
  const fields = withoutNulls(document.tMnDocumentMetaData).map(({ anClassificationMetaQ, acValue }) => ({
    ...anClassificationMetaQ,
    acValue,
  }));
  return stepOf({ document, fields });
}

/** That step, and all that its row says. */
function standInList(document: Known['document'] & object): string {
  const { acSubject, acTitle, acNote } = document;
  return JSON.stringify([stepInList(document), acSubject, acTitle, acNote, rowFields({ document })]);
}

export const titleOf = (row: ArchiveRow, company: CompanySettings | null | undefined): string =>
  keyAndInvoice(row.document.acKey, rowFields(row).invoiceNumber, company) ?? '';

/** The status of a document, in words and by its code. */
export const statusOf = ({ document, status }: Pick<ArchiveRow, 'status'> & { document: Pick<Known['document'] & object, 'acStatus'> }) =>
  suffix(status?.acName ?? status?.acStatus ?? document.acStatus ?? ' -', `(${document.acStatus ?? ''})`);
