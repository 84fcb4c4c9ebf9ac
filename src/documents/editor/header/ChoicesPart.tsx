/*
 * Shows choices and entries of a document's header and puts what the user picks or types into its
 * draft. The buttons read their text from the draft with `useDraft`, open a picker on a press and
 * hand the result to `change`; a picker left without a choice changes nothing. Ways of paying and
 * of delivery are loaded on that press, before their picker opens. The two warehouse components
 * ask the same question with opposite answers, so for one draft only one of them shows anything.
 */
import { type DeliveryMethod, deliveryMethods } from '../../../customers/methods.ts';
import { fiscalGroupName, paymentTypeName } from '../../../fiscal/paymentNames.ts';
import { loadedHere } from '../../../server/loaded.ts';
import { concat } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { asTyped, toNumber, twoMeanings } from '../../../text/typed.ts';
import { BigMaterialTextButton } from '../../../ui/buttons.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { open } from '../../../ui/navigation.tsx';
import { SettingsStepper } from '../../../ui/rows/settings.tsx';
import { SpacedHorizontalText } from '../../../ui/rows/textBlocks.tsx';
import { warehouseRequiredTitle, warehouseTitle } from '../../documentTypes.ts';
import type { Draft } from '../../drafts/draft.ts';
import { articleSource } from '../articleSource.ts';
import { type OpenDocument, useDraft, useView } from '../openDocument.ts';
import type { HeaderProps } from './header.ts';
import { withWarehouse } from './payerTerms.ts';
import { offeredPayMethods, payMethodPatch } from './payMethod.ts';

/** Whether the user has tried to conclude the document: only then a missing choice is marked as an error. */
const useWasTried = (document: OpenDocument) => useView(document, (view) => view.wasTried);

// The header's choices from lists: ways of paying and of delivery, warehouses, the article that is produced.

async function choosePayMethod({ now, type, change }: OpenDocument) {
  const offered = await loadedHere(() => offeredPayMethods(type));
  // Without a loaded list the draft stays as it was. An empty list does go on to the picker, which
  // is given a text for that case.
  if (!offered) return;
  // `now()` is asked after the loading, so the marked option is that of the draft at this moment,
  // not at the press.
  const picked = await showOptionPicker(byKey('select_payment_method'), offered, ({ acName }) => acName, {
    mapToSubtitle: ({ acPayMethod, acFiscalGroup, acPaymentType }) =>
      concat([acPayMethod?.trim(), type.mustFiscalize ? fiscalGroupName(acFiscalGroup) : paymentTypeName(acPaymentType)], '. '),
    chosen: offered.find(({ acPayMethod }) => acPayMethod === now().acPayMethod),
    emptyText: byKey('payment_methods_not_set'),
  });
  if (picked) change(payMethodPatch(picked));
}

/**
 * A list that didn't load and a picker that was left both end as undefined in `picked`, so one
 * check covers them.
 */
async function chooseDeliveryMethod({ now, type, change }: OpenDocument) {
  const methods = await loadedHere(() => deliveryMethods(type));
  const picked: DeliveryMethod | undefined =
    methods &&
    (await showOptionPicker(byKey('select_delivery_method'), methods, ({ acName }) => acName, {
      mapToSubtitle: ({ acDelivery }) => acDelivery,
      chosen: methods.find(({ acDelivery }) => acDelivery === now().acDelivery),
    }));
  // The draft's fields take undefined for a missing value, so a null is turned into that.
  if (picked) change({ acDelivery: picked.acDelivery ?? undefined, acDeliveryName: picked.acName ?? undefined });
}

export function PayMethodButton({ document }: HeaderProps) {
  // With `||`, a name of nothing but spaces gives way to the code. If that is blank too, the
  // method counts as not chosen, and the error text can appear.
  const method = useDraft(document, ({ acPayMethod, acPayMethodName }) => acPayMethodName?.trim() || acPayMethod?.trim());
  const wasTried = useWasTried(document);
  return (
    <BigMaterialTextButton
      data-testid="payment-type-button"
      overline={byKey('pay_method')}
      text={method}
      errorText={method || !wasTried ? undefined : byKey('select_payment_method')}
      onClick={() => choosePayMethod(document)}
    />
  );
}

export function DeliveryMethodButton({ document }: HeaderProps) {
  const method = useDraft(document, ({ acDelivery, acDeliveryName }) => acDeliveryName?.trim() || acDelivery?.trim());
  const wasTried = useWasTried(document);
  return (
    <BigMaterialTextButton
      data-testid="delivery-location-button"
      overline={byKey('delivery')}
      text={method}
      errorText={method || !wasTried ? undefined : byKey('select_delivery_method')}
      onClick={() => chooseDeliveryMethod(document)}
    />
  );
}

export function DeliveryDays({ document }: HeaderProps) {
  // Missing days are shown as 0 without being written: the draft gets a number only once the user
  // changes the stepper.
  const days = useDraft(document, ({ deadlineDays }) => deadlineDays ?? 0);
  return (
    <SettingsStepper
      data-testid="delivery-days-button"
      title={byKey('days_for_delivery')}
      value={days}
      min={0}
      onChange={(deadlineDays) => document.change({ deadlineDays })}
    />
  );
}

/**
 * A document without a warehouse can be given one even where its type forbids changing it, or it
 * could never get any. Once the draft has a code, such a type shows `FixedWarehouse` instead of
 * the button. An inventory keeps the button in either case.
 */
const canChangeWarehouse = ({ type }: OpenDocument, code: string | undefined) =>
  type.functionality === 'INVENTORY' || !code || !!type.allowChangingWarehouse;

/**
 * Trimmed, so a code of nothing but spaces counts as no warehouse, both for the error text and for
 * `canChangeWarehouse`.
 */
const warehouseCode = ({ warehouse }: Draft) => warehouse?.acSubject?.trim();

/** The document's warehouse, where its type sets one for good. */
export function FixedWarehouse({ document }: HeaderProps) {
  const code = useDraft(document, warehouseCode);
  return canChangeWarehouse(document, code) ? null : <SpacedHorizontalText label={warehouseTitle(document.type)} value={code} />;
}

export function WarehouseButton({ document }: HeaderProps) {
  const code = useDraft(document, warehouseCode);
  const wasTried = useWasTried(document);
  // This return has to stay below the hooks: React needs the same ones called at each render, and
  // the answer can change once a warehouse is picked.
  if (!canChangeWarehouse(document, code)) return null;
  const choose = async () => {
    const warehouse = await open('warehousePicker');
    // Given as a function, so that the warehouse is worked into the draft as it is after the
    // picker has closed.
    if (warehouse) document.change((draft) => withWarehouse(draft, warehouse, document.type));
  };
  return (
    <BigMaterialTextButton
      data-testid="warehouse-button"
      overline={warehouseTitle(document.type)}
      text={code}
      errorText={code || !wasTried ? undefined : warehouseRequiredTitle(document.type)}
      onClick={choose}
    />
  );
}

/** The article that a production order makes. */
export function ProducedArticle({ document }: HeaderProps) {
  const article = useDraft(document, ({ woexIdent }) => woexIdent);
  const wasTried = useWasTried(document);
  const choose = async () => {
    const picked = await open('articlePicker', articleSource(document));
    // The article itself is kept, not just its identifier, which the button reads from it.
    if (picked) document.change({ woexIdent: picked.article });
  };
  return (
    <BigMaterialTextButton
      data-testid="woex-ident-button"
      overline={byKey('woex_ident')}
      text={article?.acIdent}
      errorText={article || !wasTried ? undefined : byKey('woex_ident_required')}
      onClick={choose}
    />
  );
}

export function ProducedQuantity({ document }: HeaderProps) {
  // Read with a plain call instead of `useDraft`, so this component doesn't follow the draft by
  // itself. A missing quantity is shown as 0.
  const { woexItemProducedQuantity: quantity = 0 } = document.now();
  const enter = (text: string) => {
    // On another tab, where the field can't say what is wrong, "1.000" isn't 1 either.
    const woexItemProducedQuantity = twoMeanings(text) ? 0 : toNumber(text);
    // Compared with undefined, since the 0 for an ambiguous text must reach the draft and replace
    // the earlier quantity. A text that gives no number leaves the draft as it was.
    if (woexItemProducedQuantity !== undefined) document.change({ woexItemProducedQuantity });
  };
  return (
    <TextField
      label={byKey('produced_qty_long')}
      value={asTyped(quantity)}
      rules={{ required: true, number: 'decimal', positive: true }}
      onChange={enter}
      data-testid="produced-quantity-field"
    />
  );
}
