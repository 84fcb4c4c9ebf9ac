import { randomUUID } from 'node:crypto';
import type { Domain } from '../core/domain.ts';
import type { Store } from '../core/store.ts';
import { readToken } from '../core/tokens.ts';

interface Request {
  sequenceNumber: number;
  transactionType: number;
  transactionAmount: number;
  idToken: string;
  additionalData: { guid: string };
}

interface Response extends Omit<Request, 'idToken' | 'additionalData'> {
  actionResult: number;
  additionalData: { responseCode: string; guid: string };
}

const refund = 3;

/** The bank behind the app's trial terminal. Tests read here who was charged, and how often. */
export const cardTerminal: Domain = {
  routes: {
    'GET /api/card-terminal/transactions': { open: true, answer: ({ store }) => Response.json(transactions(store)) },
    'POST /api/card-terminal/transactions': {
      open: true,
      async answer({ request, store, url }) {
        const { idToken, ...asked } = (await request.json()) as Request;
        const responseCode = readToken(store, idToken) ? codeFor(asked, url.searchParams.get('choice'), transactions(store)) : '905';
        const response = {
          ...asked,
          actionResult: responseCode === '000' ? 0 : responseCode === '904' ? 2 : 1,
          additionalData: {
            responseCode,
            traceNumber: asked.sequenceNumber,
            authorizationCode: '123456',
            cardNumber: '************0119',
            cardType: 'VISA',
            guid: randomUUID(),
          },
        };
        store.insert('CardTransaction', { response: JSON.stringify(response) });
        return Response.json(response);
      },
    },
  },
};

const codes: Record<string, string> = { decline: '104', abort: '904', refuseToken: '905' };

function codeFor(
  { transactionType, additionalData: { guid } }: Omit<Request, 'idToken'>,
  choice: string | null,
  earlier: Response[],
): string {
  const refused = codes[choice ?? ''];
  if (refused) return refused;
  if (transactionType !== refund) return '000';
  const isPaid = earlier.some((payment) => payment.actionResult === 0 && payment.additionalData.guid === guid);
  return isPaid ? '000' : '106';
}

const transactions = (store: Store): Response[] => store.rows('CardTransaction').map(({ response }) => JSON.parse(response));
