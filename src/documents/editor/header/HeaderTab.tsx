import { type ReactNode, useEffect, useRef } from 'react';
import type { DocumentType } from '../../../session/user.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { Form } from '../../../ui/fields/Form.tsx';
import { ArbitraryEntryField } from '../../arbitraryFields/ArbitraryEntryField.tsx';
import { entryFields, entryText, withEntryText } from '../../arbitraryFields/entryValues.ts';
import type { ArbitraryField } from '../../arbitraryFields/fields.ts';
import { hasCustomer, isBill, isHiddenElement, isOwnTransfer, showsTotals } from '../../documentTypes.ts';
import { NoteField } from '../NoteField.tsx';
import { useDraft, useView } from '../openDocument.ts';
import {
  DeliveryDays,
  DeliveryMethodButton,
  FixedWarehouse,
  PayMethodButton,
  ProducedArticle,
  ProducedQuantity,
  WarehouseButton,
} from './ChoicesPart.tsx';
import { headerForm } from './ConcludeBar.tsx';
import { ContactEmailField, ContactField } from './ContactPart.tsx';
import { CustomerAnalysis, CustomerBalance, CustomerButton, CustomerErrors, DocumentAnalysis, Payer } from './CustomerPart.tsx';
import { DocumentDateField, DueDateField, InventoryDateField, LinkedDocument } from './DatesPart.tsx';
import css from './HeaderTab.module.css';
import type { HeaderProps } from './header.ts';
import { TotalsBlock } from './TotalsBlock.tsx';

interface Element {
  id: string;
  /** Document types can hide it. All that a document can't do without stays. */
  canBeHidden?: boolean;
  when?: (type: DocumentType) => unknown;
  draw: (props: HeaderProps) => ReactNode;
}

const isInventory = ({ functionality }: DocumentType) => functionality === 'INVENTORY';
const isWoex = ({ functionality }: DocumentType) => functionality === 'WOEX';
/** Invoices that nobody fiscalises are paid later: their due date matters. */
const hasDueDate = (type: DocumentType) => isBill(type) && !type.mustFiscalize;

/** The parts of the header, from top to bottom. Document types hide some of them by these ids. */
const elements: Element[] = [
  {
    id: 'customer-button',
    when: hasCustomer,
    draw: (props) => <CustomerButton {...props} />,
  },
  { id: 'customer-errors', when: (type) => !isInventory(type), draw: (props) => <CustomerErrors {...props} /> },
  { id: 'payer', when: (type) => !isInventory(type), draw: (props) => <Payer {...props} /> },
  { id: 'customer-balance', when: (type) => !isInventory(type) && !isOwnTransfer(type), draw: (props) => <CustomerBalance {...props} /> },
  { id: 'customer-analysis', when: (type) => !isInventory(type), draw: (props) => <CustomerAnalysis {...props} /> },
  { id: 'document-analysis', when: (type) => !isInventory(type), draw: (props) => <DocumentAnalysis {...props} /> },
  { id: 'fixed-warehouse', when: (type) => !isInventory(type), draw: (props) => <FixedWarehouse {...props} /> },
  {
    id: 'totals',
    canBeHidden: true,
    when: showsTotals,
    draw: (props) => <TotalsBlock {...props} />,
  },
  { id: 'payment-type-button', when: (type) => type.showPaymentMethod, draw: (props) => <PayMethodButton {...props} /> },
  { id: 'delivery-location-button', when: (type) => type.showDeliveryMethod, draw: (props) => <DeliveryMethodButton {...props} /> },
  { id: 'delivery-days-button', when: (type) => type.showDeliveryDeadlineDays, draw: (props) => <DeliveryDays {...props} /> },
  { id: 'warehouse-button', canBeHidden: true, draw: (props) => <WarehouseButton {...props} /> },
  { id: 'woex-ident-button', canBeHidden: true, when: isWoex, draw: (props) => <ProducedArticle {...props} /> },
  { id: 'produced-quantity', when: isWoex, draw: (props) => <ProducedQuantity {...props} /> },
  { id: 'date', canBeHidden: true, when: isInventory, draw: (props) => <InventoryDateField {...props} /> },
  {
    id: 'ad-date',
    canBeHidden: true,
    when: (type) => hasDueDate(type) || (!isInventory(type) && type.showAdDate),
    draw: (props) => <DocumentDateField {...props} />,
  },
  { id: 'ad-date-due', canBeHidden: true, when: hasDueDate, draw: (props) => <DueDateField {...props} /> },
  {
    id: 'linked-document-1',
    when: (type) => type.showAcDoc1 || type.showAdDateDoc1,
    draw: (props) => <LinkedDocument {...props} which={1} />,
  },
  {
    id: 'linked-document-2',
    when: (type) => type.showAcDoc2 || type.showAdDateDoc2,
    draw: (props) => <LinkedDocument {...props} which={2} />,
  },
  { id: 'own-fields', draw: (props) => <OwnFields {...props} /> },
  { id: 'contact-field', canBeHidden: true, when: (type) => type.showContactEntry, draw: (props) => <ContactField {...props} /> },
  {
    id: 'contact-email-field',
    canBeHidden: true,
    when: (type) => type.showContactEmailEntry,
    draw: (props) => <ContactEmailField {...props} />,
  },
  { id: 'note-field', canBeHidden: true, draw: (props) => <Note {...props} /> },
];

/** The parts that the header shows for this document type. Settings that nobody has made are null. */
export const headerElements = (type: DocumentType): Element[] =>
  elements.filter(({ id, canBeHidden, when }) => {
    const isHidden = canBeHidden && isHiddenElement(id, type.hideDocumentElements);
    return !isHidden && (!when || when(type));
  });

/** Everything about a document but its lines. Each control is drawn again only for what it shows. */
export function HeaderTab({ document, close }: HeaderProps) {
  const form = useRef<HTMLFormElement>(null);
  const wasRefused = useView(document, ({ wasTried, isConcluding }) => wasTried && !isConcluding);
  useEffect(() => {
    if (!wasRefused) return;
    // Each field says what is wrong with it.
    form.current?.checkValidity();
    form.current?.querySelector('[data-problem="true"], :is(input, textarea):invalid')?.scrollIntoView({ block: 'center' });
  }, [wasRefused]);
  return (
    <div className={css.header}>
      {/* Enter in a field leads to what is missing; it never concludes a document. */}
      <Form ref={form} id={headerForm(document)} dense>
        {headerElements(document.type).map(({ id, draw: Draw }) => (
          <Draw key={id} document={document} close={close} />
        ))}
        <ForLater document={document} close={close} />
      </Form>
    </div>
  );
}

function Note({ document }: HeaderProps) {
  const note = useDraft(document, (draft) => draft.note ?? '');
  const write = (text: string) => document.change({ note: text });
  return <NoteField type={document.type} value={note} maxLines={20} onChange={write} data-testid="note-field" />;
}

/** The fields that the company has added to the header. */
const OwnFields = ({ document }: HeaderProps) =>
  entryFields(document.type).map((field) => <OwnField key={field.id} document={document} field={field} />);

function OwnField({ document, field }: Pick<HeaderProps, 'document'> & { field: ArbitraryField }) {
  const value = useDraft(document, (draft) => entryText(draft, field));
  return (
    <ArbitraryEntryField field={field} value={value} onChange={(text) => document.change((draft) => withEntryText(draft, field, text))} />
  );
}

function ForLater({ document, close }: HeaderProps) {
  if (isHiddenElement('save-document-for-later-button', document.type.hideDocumentElements)) return null;
  const keep = async () => {
    if (!(await document.lookUps.settle())) return;
    document.markAsOwn();
    await document.keep();
    close();
  };
  return <BigMaterialButton text={byKey('save_for_later')} color="inherit" data-testid="save-document-for-later-button" onClick={keep} />;
}
