import { create } from 'zustand';
import { alert } from '../../device/sounds.ts';
import { dprint } from '../../reports/log.ts';
import { failureText, StaleAnswer } from '../../server/failure.ts';
import { handledDownload, unnoticed } from '../../server/handled.ts';
import { currentUser } from '../../session/session.ts';
import { needsOfflineCodebooks } from '../../session/user.ts';
import { getText, putText } from '../../storage/drafts/keyValues.ts';
import { type CodebookKind, codebooks, isEmpty, latestChange, selectAnyArticle } from '../../storage/erp/codebookRefresh.ts';
import { type LocalData, localData, useLocalData } from '../../storage/localData.ts';
import { fromSeconds } from '../../storage/seconds.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import { readJson } from '../../text/json.ts';
import { byKey } from '../../text/texts.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
import { liftOverlay } from '../../ui/overlay.ts';
import { learnNumbers } from '../documentNumbers.ts';
import { codebookQueries, covers, type Warehouses, warehouseQueries, warehousesOf } from './codebookQueries.ts';

/** How many records were new or changed, or why there are none. */
type Outcome = { updated: number } | { failure: string };

interface Download {
  running?: CodebookKind;
  /** The outcome of each codebook's last download since the user came. */
  outcomes: { [Kind in CodebookKind]?: Outcome };
}

export const useDownload = create<Download>(() => ({ outcomes: {} }));

/** Forgets how the downloads went: they brought data that are no longer here. */
export const forgetOutcomes = () => useDownload.setState({ outcomes: {} });

useLocalData.subscribe(({ data }, before) => data !== before.data && useDownload.setState({ running: undefined, outcomes: {} }));

interface How {
  /** Not only what has changed: what the ERP has deleted disappears here too. */
  whole?: boolean;
}

let underWay: { data: LocalData; done: Promise<CodebookKind[]> } | undefined;

/**
 * Brings the codebooks on this device up to date, and answers which of them failed. A second call while it is under way waits for the same
 * download. It ends with a `StaleAnswer` when the user leaves.
 */
export async function downloadCodebooks({ whole = false }: How = {}): Promise<CodebookKind[]> {
  const data = localData();
  if (underWay?.data === data) {
    const failed = await underWay.done;
    return whole ? downloadCodebooks({ whole }) : failed;
  }
  const done = downloadAll(data, whole).finally(() => {
    if (underWay?.data === data) underWay = undefined;
  });
  underWay = { data, done };
  return done;
}

async function downloadAll(data: LocalData, whole: boolean): Promise<CodebookKind[]> {
  const isFirst = await isEmpty(data.db);
  const hide = isFirst ? showSnackBar(byKey('initial_download_offline_codebooks'), { duration: 30_000 }) : () => {};
  const kinds = Object.keys(codebooks) as CodebookKind[];
  const failed: CodebookKind[] = [];
  try {
    // The user sees at once that it has begun.
    useDownload.setState({ running: kinds[0] });
    await learnNumbers().catch((error) => dprint('no numbers', error));
    for (const kind of kinds) {
      demandStays(data);
      useDownload.setState({ running: kind });
      const outcome = await download(data, kind, { whole, failed }).then(
        (updated) => ({ updated }),
        (error) => failureOf(error, kind),
      );
      demandStays(data);
      if ('failure' in outcome) failed.push(kind);
      useDownload.setState(({ outcomes }) => ({ outcomes: { ...outcomes, [kind]: outcome } }));
    }
  } finally {
    hide();
    if (useLocalData.getState().data === data) useDownload.setState({ running: undefined });
  }
  if (isFirst && !failed.length) alert.success();
  return failed;
}

/** Codebooks without which articles would be sold at wrong prices, without taxes or to nobody. */
const neededWithArticles: CodebookKind[] = ['tarrifs', 'taxes', 'taxTypes', 'warehousePrices', 'subjPrices', 'subjCategPrices', 'subjects'];

/** A device with articles counts as ready for work without a connection. So the first ones come after the codebooks that they need. */
async function demandNeeded(db: LocalData['db'], failed: readonly CodebookKind[]) {
  if (await selectAnyArticle(db).executeTakeFirst()) return;
  const missing: CodebookKind[] = [];
  for (const kind of failed) if (neededWithArticles.includes(kind) && (await latestChange(db, kind)) === undefined) missing.push(kind);
  if (missing.length) throw new Error(byKey('articles_wait_for_x', missing.map(codebookName).join(', ')));
}

/** The rest of a download ends when the user leaves: it would be asked for in the name of the next one. */
function demandStays(data: LocalData) {
  if (useLocalData.getState().data !== data) throw new StaleAnswer();
}

function failureOf(error: unknown, kind: CodebookKind): Outcome {
  if (error instanceof StaleAnswer || (error instanceof LocalDataError && error.trouble === 'closed')) throw new StaleAnswer();
  dprint(`${kind} failed`, error);
  return { failure: failureText(error) };
}

async function download(data: LocalData, kind: CodebookKind, { whole, failed }: How & { failed: CodebookKind[] }): Promise<number> {
  if (kind === 'idents') await demandNeeded(data.db, failed);
  const place = { context: 'codebook_warehouses', key: kind } as const;
  const ofWarehouses = warehouseQueries[kind];
  const warehouses = ofWarehouses && warehousesOf(currentUser());
  const lacksSome = warehouses && !covers(readJson(await getText(data.db, place)) as Warehouses | undefined, warehouses);
  const since = whole || lacksSome ? undefined : await latestChange(data.db, kind);
  demandStays(data);

  const adTimeChg = (since === undefined ? new Date(0) : fromSeconds(since)).toISOString();
  dprint(`fetching OfflinePantheonType.${kind}`, adTimeChg, warehouses);
  const answer =
    ofWarehouses && Array.isArray(warehouses)
      ? await handledDownload(ofWarehouses, { adTimeChg, warehouses }, unnoticed)
      : await handledDownload(codebookQueries[kind], { adTimeChg }, unnoticed);
  const updated = await data.load(codebooks[kind], answer, { all: since === undefined });
  dprint(updated ? `loaded ${updated}` : 'no data');
  // When nothing at all came, that may have been a mistake: the next download asks for everything again.
  if (warehouses && (updated || since !== undefined)) await putText(data.db, place, JSON.stringify(warehouses));
  return updated;
}

/** The part of the home page's refresh for users who work without a connection. */
export async function refreshCodebooks() {
  if (!needsOfflineCodebooks(currentUser())) return;
  dprint('Downloading offline codebooks');
  // The first time it can take minutes; the user goes on meanwhile.
  liftOverlay();
  const failed = await downloadCodebooks();
  if (failed.length) throw new Error(notDownloaded(failed));
}

/** Names the codebooks that a download didn't bring; when nothing at all came, as without a connection, it says why. */
export function notDownloaded(failed: readonly CodebookKind[]): string {
  const [outcome] = failed.map((kind) => useDownload.getState().outcomes[kind]);
  const isAll = failed.length === Object.keys(codebooks).length;
  if (isAll && outcome && 'failure' in outcome) return outcome.failure;
  return byKey('codebooks_not_downloaded', failed.map(codebookName).join(', '));
}

export const codebookName = (kind: CodebookKind) => byKey(`OfflinePantheonType.${kind}`);
