import { sql } from 'kysely';
import { type MadeHere, madeByOthers } from '../../offline/numbersOnDevice.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, type QueryOptions, toldByCaller } from '../../server/handled.ts';
import { thisSession } from '../../server/transport.ts';
import type { DocumentsLinkedToTHeMoveQuery_tHeMove, LinkedMoveFragment } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { formatDateTime } from '../../text/format.ts';
import { readJson } from '../../text/json.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { readAcKey } from '../documentKeys.ts';
import type { DraftBase } from '../drafts/draft.ts';
import { type LineId, lineId, sourcesOf } from '../drafts/draftLine.ts';
import { type Doing, doingOf } from '../functionalities.ts';
import { type Linked, linkedLines } from '../linkedLines.ts';
import { readableKey } from '../readableKey.ts';
import { type Chain, type Goods, type GoodsDocument, type GoodsLine, goodsIn } from './goodsChain.ts';
import { DocumentsLinkedToTHeMoveQuery } from './linkedDocuments.generated.ts';

/** A goods move that others are linked to. */
export interface LinkedDocument extends GoodsDocument {
  /** As the server knows it. Of one to which only the lines of others have led there is no more than its key and time. */
  saved?: Partial<LinkedMoveFragment>;
  /** It waits on this device, or is still being issued. */
  waiting?: MadeHere;
}

type LinkedChain = Chain<LinkedDocument>;

interface Asking extends Pick<QueryOptions, 'hideLoading'> {
  /** In milliseconds. Without any, the server isn't asked. */
  patience: number;
}

/** What this device knows without the server. */
interface KnownHere {
  made?: readonly MadeHere[];
  /** How much some lines have at least. */
  quantities?: ReadonlyMap<LineId, number>;
}

/**
 * Reads goods moves and those that they are linked to, until `judge` needs no more of them, and answers what it finds: each document is asked about once,
 * and all of a round together. What the server doesn't tell in time counts as if nobody had touched it.
 */
export async function readChains<T>(judge: (goods: Goods) => T, { patience, hideLoading }: Asking, here: KnownHere = {}) {
  const end = performance.now() + patience;
  const session = thisSession();
  const asked = new Set<string>();
  let saved: LinkedChain = { documents: new Map(), lines: new Map() };
  for (;;) {
    const chain = withWaiting(saved, here);
    const goods = goodsIn(chain);
    const found = judge(goods);
    const acKeys = [...goods.unread].filter((acKey) => !asked.has(acKey));
    const left = end - performance.now();
    if (!acKeys.length || left <= 0 || session.aborted) return { documents: chain.documents, found };
    for (const acKey of acKeys) asked.add(acKey);
    const how = { ...toldByCaller, hideLoading, patience: left };
    const answer = await handledQuery(DocumentsLinkedToTHeMoveQuery, { acKeys }, how).catch((failure) => void reportError(failure));
    saved = withAnswer(saved, withoutNulls(answer?.tHeMove));
  }
}

interface AnsweredLine extends Partial<Linked<AnsweredLine>> {
  anNo: number;
  anQty: number;
  acKeyNavigation?: Partial<LinkedMoveFragment> | null;
}

function withAnswer(chain: LinkedChain, moves: readonly DocumentsLinkedToTHeMoveQuery_tHeMove[]): LinkedChain {
  const [documents, lines] = [new Map(chain.documents), new Map(chain.lines)];

  function addDocument(saved: Partial<LinkedMoveFragment>, isWhole?: boolean): string {
    const { acKey, adTimeIns } = saved;
    if (!acKey) return '';
    const before = documents.get(acKey);
    const document = { acKey, at: adTimeIns ?? '', does: doingOfCode(readAcKey(acKey).docType) };
    documents.set(acKey, { ...document, saved: { ...before?.saved, ...saved }, isWhole: isWhole || before?.isWhole });
    return acKey;
  }

  function addLine(line: AnsweredLine, acKey = addDocument({ ...line.acKeyNavigation })): LineId {
    const { anNo, anQty: quantity, tHeLinkMoveItemMoveItemAs = null, tHeLinkMoveItemMoveItemANavigations = null } = line;
    const id = lineId({ acKey, anNo });
    const linked = linkedLines({ tHeLinkMoveItemMoveItemAs, tHeLinkMoveItemMoveItemANavigations }).map((other) => addLine(other));
    const links = 'tHeLinkMoveItemMoveItemAs' in line ? [...new Set(linked)] : lines.get(id)?.links;
    lines.set(id, { acKey, anNo, quantity, links });
    return id;
  }

  for (const { tHeMoveItem, ...move } of moves) {
    const acKey = addDocument(move, true);
    for (const line of withoutNulls(tHeMoveItem)) addLine(line, acKey);
  }
  return { documents, lines };
}

function doingOfCode(code: string | undefined): Doing | undefined {
  const type = documentTypes(currentUser()).find(({ type }) => type === code);
  return type && doingOf(type);
}

/** Adds what this device has made of the documents. Of one that the server doesn't tell of, it knows what was taken. */
function withWaiting(chain: LinkedChain, { made = [], quantities = new Map() }: KnownHere): LinkedChain {
  const [documents, lines] = [new Map(chain.documents), new Map(chain.lines)];

  function addSource(id: LineId, quantity: number) {
    const [acKey = '', anNo] = id.split('/');
    if (lines.has(id) || documents.get(acKey)?.isWhole) return;
    documents.set(acKey, { acKey, at: '', does: doingOfCode(readAcKey(acKey).docType), ...documents.get(acKey) });
    lines.set(id, { acKey, anNo: Number(anNo), quantity });
  }

  for (const [id, quantity] of quantities) addSource(id, quantity);
  for (const [index, waiting] of made.entries()) {
    const acKey = `waiting ${index}`;
    // Only its answer got lost.
    if (chain.documents.has(waiting.serverModelTHeMoveMimic?.singleTHeMove?.acKey ?? '')) continue;
    documents.set(acKey, { acKey, at: '9', does: doingOfCode(waiting.docType), isWhole: true, waiting });
    for (const [line, { quantity, links }] of linesOf(waiting, lines).entries()) {
      const id = lineId({ acKey, anNo: line });
      lines.set(id, { acKey, anNo: line, quantity, links });
      for (const link of links) {
        addSource(link, waiting.negateValues ? -quantity : quantity);
        const source = lines.get(link);
        if (source) lines.set(link, { ...source, madeHere: [...(source.madeHere ?? []), id] });
      }
    }
  }
  return { documents, lines };
}

/** The lines of a document that waits, with those that they were made of. Where it doesn't tell, it has all that its sources have. */
function linesOf({ triedSubmittingGeneric: sent, fromDocAcKey, fromDocAcKeys, negateValues }: MadeHere, known: LinkedChain['lines']) {
  const items = (sent?.items ?? [])
    .flatMap((item) => item ?? [])
    .map((item) => ({ quantity: item.quantity, links: sourcesOf({ entered: item }) }));
  const linked = items.filter(({ quantity, links }) => quantity && links.length);
  if (linked.length) return linked;
  return [...new Set([fromDocAcKey ?? [], fromDocAcKeys ?? []].flat())].flatMap((acKey) => {
    const sources = [...known.values()].filter((line) => line.acKey === acKey);
    const all = sources.length ? sources : [{ acKey, anNo: 1, quantity: 1 }];
    return all.map((line) => ({ quantity: negateValues ? -line.quantity : line.quantity, links: [lineId(line)] }));
  });
}

/** The documents that were made of this one. Nothing when the server doesn't know it, or can't say. */
export async function documentsMadeOf(acKey: string, asking: Asking): Promise<LinkedDocument[] | undefined> {
  const { documents, found } = await readChains(({ linesOf, madeOf }) => linesOf(acKey).flatMap((line) => madeOf(line)), asking);
  return documents.get(acKey)?.isWhole ? documentsOf(found, documents) : undefined;
}

/** The documents that have taken back something of these, if nobody has cancelled them too. */
export async function cancellationsOf(acKeys: readonly string[], asking: Asking): Promise<LinkedDocument[]> {
  const find = ({ linesOf, done }: Goods) => acKeys.flatMap(linesOf).flatMap((line) => done(line, 'takesBack'));
  const { documents, found } = await readChains(find, asking);
  return documentsOf(
    found.map(({ line }) => line),
    documents,
  );
}

const documentsOf = (lines: readonly GoodsLine[], documents: LinkedChain['documents']) =>
  [...new Set(lines.map(({ acKey }) => acKey))].flatMap((acKey) => documents.get(acKey) ?? []);

/**
 * The drafts of this device that were made of other documents and can't be deleted, but for the one with this `uid`. Those of other users count as soon
 * as they wait for the server.
 */
export async function keptDrafts(uid: string | undefined): Promise<MadeHere[]> {
  const { db, userId } = localData();
  const entries = await selectEntries(db, { context: 'generic_documents' })
    .where('isDeletable', '=', 0)
    .where(sql<boolean>`instr(value, '"fromDocAcKey') > 0`)
    .execute();
  const drafts: DraftBase[] = entries.flatMap(({ key, text }) => (key === uid ? [] : (readJson(text) ?? [])));
  return [...drafts, ...(await madeByOthers(userId))];
}

/** Which document it is, and who made it when. */
export function described({ acKey, at, saved, waiting }: LinkedDocument): string {
  if (waiting) {
    const { serverModelTHeMoveMimic: printed, triedSubmittingGeneric: sent, docType } = waiting;
    const printedKey = printed?.singleTHeMove?.acKey;
    return (
      concat([printedKey ? readableKey(printedKey) : docType, formatDateTime(sent?.printTime), byKey('not_on_server_yet')], ' · ') ?? ''
    );
  }
  const clerk = saved?.anClerkNavigation;
  return concat([readableKey(acKey), formatDateTime(at), concat([clerk?.acName, clerk?.acSurname])], ' · ') ?? '';
}
