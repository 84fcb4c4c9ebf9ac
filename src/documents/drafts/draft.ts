import type { Article } from '../../articles/article.ts';
import type { Customer, Warehouse } from '../../customers/customer.ts';
import type { CorrectedDocument } from '../../printing/papers/corrections.ts';
import type { CreateGenericDocumentFromAnotherDtoInput, THeMovePDFQuery, THfWoexPDFQuery } from '../../server/types.generated.ts';
import type { Functionality } from '../functionalities.ts';
import type { CardPayment } from './cardPayment.ts';
import type { DraftLine, Pallet } from './draftLine.ts';

/**
 * The fields that the drafts of all kinds share. A draft's own dates are local times without a zone, so that a document keeps its day wherever
 * the device is; dates inside the server's records have a zone.
 */
export interface DraftBase {
  readonly dateTime?: string;
  readonly localCreatedAt?: string;
  readonly adDate?: string;
  /** Whether the user has entered `adDate`, where that is known. */
  readonly isDayEntered?: boolean;
  /** When the customer has to pay. */
  readonly adDateDue?: string;
  /** The id of the user's document type. */
  readonly docId?: number;
  readonly fromDocId?: number;
  /** The id of the document type pair by which it is made from another document. */
  readonly pairId?: number;
  readonly fromDocAcKey?: string;
  readonly fromDocAcKeys?: readonly string[];
  /** The user has finished it, but the server doesn't have it yet: it must not get lost. */
  readonly isUnsavedButFinalized?: boolean;
  /** Why the server didn't take it the last time. */
  readonly syncError?: string;
  /** The ERP's code of the document type. */
  readonly docType?: string;
  readonly note?: string;
  /** Number and date of the first and second document that this one refers to. */
  readonly acDoc1?: string;
  readonly adDateDoc1?: string;
  readonly acDoc2?: string;
  readonly adDateDoc2?: string;
  readonly docFunctionality?: Functionality;
  /** The number that this device has reserved for it. */
  readonly documentCounter?: number;
  /** When saving it got no answer: the server may have it. */
  readonly triedAt?: string;
  /** The documents that the server had before this one was sent for the first time: it is none of them. */
  readonly thereBefore?: readonly string[];
  /** The saved document that the user has taken it for, since nothing else could tell. They may have been wrong. */
  readonly takenFor?: string;
  /** The document as it was sent when saving failed. */
  readonly triedSubmittingGeneric?: CreateGenericDocumentFromAnotherDtoInput;
  /** The document as the server would answer it for printing. The device makes it, to print a document that the server doesn't have yet. */
  readonly serverModelTHeMoveMimic?: THeMovePDFQuery;
  readonly serverModelTHfWoexMimic?: THfWoexPDFQuery;
  readonly currency?: string;
  readonly isDirty?: boolean;
  /** Saving changes the source document instead of making another one. */
  readonly updateExisting?: boolean;
  /** It takes back what its source did. */
  readonly negateValues?: boolean;
  /** The documents that it takes back or credits, as its paper names them. */
  readonly corrected?: readonly CorrectedDocument[];
  /** The card terminal's answer to the payment of the document that this one takes back or replaces. */
  readonly cancelledPayment?: string;
  readonly cardPayment?: CardPayment;
}

export interface ReplacedSerial {
  /** The code of the article. */
  readonly article: string;
  readonly serialNumber: string;
  readonly quantity: number;
  /** In which they are free for it. */
  readonly warehouse?: string;
}

/** Goods that are kept for a document: reserved for its orders, or taken by the document whose place it takes or the delivery notes that it bills. */
export interface ReservedGoods {
  /** The code of the article. */
  readonly article: string;
  /** Where they lie, if the order says it. */
  readonly warehouse?: string;
  readonly quantity: number;
  /** By another document: the ERP no longer counts them as reserved, nor as stock. */
  readonly isTaken?: boolean;
}

/** The second partner of an order (`acConsignee`), whose record says whether pallets need a logistic label. */
export interface LabelPartner {
  /** The code of the order's customer: for another one, their own record says it. */
  customer: string;
  record: object;
}

/** A document that another one is made of, as it was then. */
export interface SourceContent {
  kind: 'Order' | 'Move' | 'Woex';
  acKey: string;
  /** Which of its goods were meant. */
  modifierChar?: string;
  /** An order that the ERP had ended already. */
  hasEnded?: boolean;
  /** Its prices aren't those of a sale. */
  hasNoTerms?: boolean;
  /** Its quantities aren't taken over, but this one. */
  presetQuantity?: number | null;
  /** By the names of its values. */
  header: Record<string, unknown>;
  lines: ContentLine[];
}

export interface ContentLine {
  acIdent: string | null;
  acName: string | null;
  acUm: string | null;
  anQty: number;
  /** The price, and the three rebates. */
  prices: number[];
  /** Everything else that was agreed for it. */
  others: unknown[];
}

/** A goods move, order, woex document, stocktaking or goods receipt that is being entered. */
export interface Draft extends DraftBase {
  readonly customer?: Customer;
  readonly labelPartner?: LabelPartner;
  /** The lines still lack the prices that were agreed with the payer, or the stock of the document's warehouse. */
  readonly lacksPayerPrices?: boolean;
  /** In the order of entry. */
  readonly items: readonly DraftLine[];
  /** The lines that were copied from other documents and then deleted: the same goods may be entered again. */
  readonly deletedItems?: readonly DraftLine[];
  /** The lines of the source documents that this document is expected to contain. */
  readonly shadowItems?: readonly DraftLine[];
  /** The serial numbers of the document that this one replaces. The stock that they took is free for this one. */
  readonly replacedSerials?: readonly ReplacedSerial[];
  /** What lies there for the orders that it is made of. */
  readonly reserved?: readonly ReservedGoods[];
  /** The documents that it is made of, as they were then. None for one that only repeats another. */
  readonly sources?: readonly SourceContent[];
  /** It changes its source, which stays as it is. */
  readonly isSecond?: boolean;
  /** The copied lines whose goods can come back, with the sign that they have then. */
  readonly returnable?: readonly DraftLine[];
  /** The articles that other stocktakings had counted when this one was begun. */
  readonly countedBefore?: readonly string[];
  readonly description?: string;
  readonly uid?: string;
  readonly deadlineDays?: number;
  readonly acDelivery?: string;
  readonly acPayMethod?: string;
  readonly acDeliveryName?: string;
  readonly acPayMethodName?: string;
  readonly acPayMethodPaymentType?: string;
  readonly acPayMethodFiscalGroup?: string;
  /** The day on which the stock was counted. */
  readonly date?: string;
  readonly contact?: string;
  /** The code of the customer among whose people the contact was chosen. None for a typed name. */
  readonly contactOf?: string;
  readonly contactEmail?: string;
  /** The pallet that is being filled. */
  readonly pallet?: Pallet;
  readonly woexItemPlannedQuantity?: number;
  readonly woexItemProducedQuantity?: number;
  /** The article that a woex document produces. */
  readonly woexIdent?: Article;
  readonly warehouse?: Warehouse;
  readonly receivingWarehouse?: Warehouse;
  readonly additionalEntryFields?: Readonly<Record<string, unknown>>;
  readonly additionalFields?: Readonly<Record<string, unknown>>;
  readonly arbitraryData?: Readonly<Record<string, unknown>>;
}
