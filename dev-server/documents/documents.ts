import { parcelPicture } from '../articles/parcelPicture.ts';
import type { Domain } from '../core/domain.ts';
import type { THeMove, THfWoex } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { fileAnswer } from '../files/fileAnswer.ts';
import { onePagePdf } from '../files/onePagePdf.ts';
import { documentTypes } from '../session/documentTypes.ts';

export const documents: Domain = {
  tables: {
    SignedDocument: { indexes: ['acKey'] },
    VeskWorkOrderTHeDocs: { indexes: ['acPhoneUID'] },
  },

  resolvers: {
    BaseQuery: {
      signedDocument: (_, { acKey, fileCategory }, { store }) =>
        store.row('SignedDocument', { acKey, fileCategory: fileCategory ?? '' })?.content ?? null,
    },

    BaseMutation: {
      saveSignedDocumentWithPages: (_, { ackey, content, pages, fileCategory, fileName, sendByCompanyOutboundEmail }, { store }) => {
        store.remove('SignedPage', { acKey: ackey });
        for (const image of pages ?? []) if (image) store.insert('SignedPage', { acKey: ackey, image });
        const isKept = keepSignedDocument(store, ackey, content, fileCategory, fileName);
        if (isKept && sendByCompanyOutboundEmail) store.insert('OutboundEmail', { acKey: ackey, fileName });
        return isKept;
      },

      addTHeDoc: (_, { acPicture, acPhoneUID }, { store }) => store.insert('VeskWorkOrderTHeDocs', { acPicture, acPhoneUID }),

      deleteTHeDoc: (_, { anQId }, { store }) => {
        const attachment = store.row('VeskWorkOrderTHeDocs', { anQid: anQId });
        store.remove('VeskWorkOrderTHeDocs', { anQid: anQId });
        return attachment;
      },

      checkIfDocumentIsReserved: (_, { acKey, isMove }, { store, user }) => {
        const reserved = store.row('DocumentReservation', { acKey, isMove });
        if (!reserved) store.insert('DocumentReservation', { acKey, isMove, userId: user.id });
        return !reserved || reserved.userId === user.id;
      },

      unreserveDocument: (_, { acKey, isMove }, { store, user }) =>
        store.remove('DocumentReservation', { acKey, isMove, userId: user.id }) > 0,
    },
  },

  routes: {
    // For tests: some servers book a document again when a client that missed the answer sends it again.
    'PUT /repeated-documents': {
      open: true,
      async answer({ request, store }) {
        store.booksRepeats = ((await request.json()) as { booked: boolean }).booked;
        return new Response(null, { status: 204 });
      },
    },
    // For tests: no client asks for the pictures.
    'GET /signed-pages': {
      open: true,
      answer: ({ store, url }) =>
        Response.json(store.rows('SignedPage', { where: { acKey: url.searchParams.get('acKey') } }).map(({ image }) => [...image])),
    },
    'GET /outbound-emails': {
      open: true,
      answer: ({ store, url }) => Response.json(store.rows('OutboundEmail', { where: { acKey: url.searchParams.get('acKey') } })),
    },
    'GET /api/THeDocs': {
      answer({ store, url }) {
        const attachment = store.row('VeskWorkOrderTHeDocs', { anQid: Number(url.searchParams.get('anQid')) });
        return fileAnswer(attachment?.acPicture);
      },
    },
  },

  examples: {
    GetSignedDocument: (store) => ({ ackey: store.row('SignedDocument', {})?.acKey }),
    SaveSignedDocumentWithPages: () => ({ content: [37, 80, 68, 70] }),
    UnreserveDocument: (store) => {
      const userId = store.row('ApplicationUser', { userName: 'demo' })?.id;
      const { acKey, isMove } = store.insert('DocumentReservation', { acKey: '2601000000001', isMove: false, userId });
      return { acKey, isMove };
    },
    GetTHeDocsAcPhoneUID: (store) => ({ acPhoneUID: store.row('VeskWorkOrderTHeDocs', {})?.acPhoneUID }),
  },

  seed({ store, random }) {
    // Delivery notes come back with a signature, and receipts get a photo of the parcel.
    const withDeposit = store.rows('THeMove', { where: { acDocType: '3200', tHeMoveItem: { some: { anPvexcise: { gt: 0 } } } } });
    const delivered = store.rows('THeMove', { where: { acDocType: '3300' } });
    const made = store.rows('THfWoex', { where: { acStatus: 'Z' } });
    for (const { acKey, adDate } of [withDeposit, delivered, made].flatMap((documents) => random.some<Signable>(documents, 5)))
      store.insert('SignedDocument', {
        acKey: acKey ?? '',
        fileName: `Dokument_${acKey}.pdf`,
        content: onePagePdf([`${nameOf(acKey)} ${acKey}`, `Roba preuzeta ${adDate?.slice(0, 10)}`]),
      });
    const acPicture = parcelPicture('ALE');
    store.insertAll(
      'VeskWorkOrderTHeDocs',
      random.some(store.rows('THeMove', { where: { acDocType: '1000' } }), 5).map(({ acPhoneUID }) => ({ acPhoneUID, acPicture })),
    );
  },
};

const nameOf = (acKey: string | null) => documentTypes.find(({ type }) => type === acKey?.slice(2, 6))?.acName;

type Signable = Pick<THeMove | THfWoex, 'acKey' | 'adDate'>;

/** Each document has one signed PDF, and one for each form that is filled in with it. */
export function keepSignedDocument(
  store: Store,
  acKey: string,
  content: Uint8Array | number[] | null | undefined,
  category?: string | null,
  fileName?: string | null,
): boolean {
  if (!content?.length) return false;
  return !!store.put('SignedDocument', { acKey, fileCategory: category ?? '' }, { fileName, content });
}
