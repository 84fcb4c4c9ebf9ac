import { SingleTHeSetSubjQuery } from '../customers/customers.generated.ts';
import { THeSetPayMetsQuery } from '../customers/methods.generated.ts';
import { useAnswers } from '../server/answers.ts';
import { answerKey, handledQuery, knownAnswer, unnoticed } from '../server/handled.ts';
import type { Operation } from '../server/operation.ts';
import { getText, putText } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { readJson } from '../text/json.ts';
import { withOverlay } from '../ui/overlay.ts';
import { VOPSetDeptsQuery, VOPSetItemCategsQuery, VOPSetItemsQuery } from './codebooks.generated.ts';
import { endCustomer } from './issuedInvoice.ts';

// All that a port's clerk chooses from. The device keeps it as it was last known, so that an invoice can be begun without a connection, also after a
// restart.

const offers = [
  offer(THeSetPayMetsQuery, {}),
  offer(VOPSetDeptsQuery, {}),
  offer(SingleTHeSetSubjQuery, { acSubject: endCustomer }),
  offer(VOPSetItemCategsQuery, {}),
  offer(VOPSetItemsQuery, {}),
];

function offer<Result, Variables>(operation: Operation<Result, Variables>, variables: Variables) {
  const place = { context: 'port_offers', key: operation.name } as const;
  return {
    async learn() {
      const { db } = localData();
      const answer = await handledQuery(operation as Operation<Result, object>, variables as object, { ...unnoticed, forSession: true });
      const text = JSON.stringify(answer);
      if (text !== (await getText(db, place))) await putText(db, place, text);
    },
    async recall() {
      const kept: Result | undefined = readJson(await getText(localData().db, place));
      if (kept && !knownAnswer(operation, variables)) useAnswers.getState().client.setQueryData(answerKey(operation, variables), kept);
    },
  };
}

/** Asks the server for what has changed. Until it answers, the session goes on with what the device has kept. */
export async function learnOffers(): Promise<void> {
  await recallOffers();
  await Promise.all(offers.map(({ learn }) => learn()));
}

export const recallOffers = () => Promise.all(offers.map(({ recall }) => recall()));

/** The answer of the session or of the device; the server's when neither has one. */
export async function fromOffers<T>(ask: () => Promise<T>): Promise<T> {
  await withOverlay(recallOffers);
  return ask();
}
