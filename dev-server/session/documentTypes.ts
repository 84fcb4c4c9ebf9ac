import type { DocumentType, DocumentTypeArbitraryField, DocumentTypePair } from '../core/rows.generated.ts';

type Settings = Omit<Partial<DocumentType>, 'type' | 'functionality' | 'acName'>;

/**
 * The company's document types. A document's key is the year, the type's code and a number of seven digits: 2630000000001.
 * Each user gets copies of those that he works with (users.ts), so an `id` belongs to one user; the code is what all share.
 */
interface CompanyDocumentType extends Settings {
  type: string;
  functionality: DocumentType['functionality'];
  acName: string;
  fields?: Partial<DocumentTypeArbitraryField>[];
}

const sale: Settings = {
  pantheonDirection: 'OUT',
  warehouseName: 'SKL-ZG',
  acIssuer: 'SKL-ZG',
  acIssuerName: 'Centralno skladište Zagreb',
  adminShowSubjectAdd: true,
  showCustomerOverview: true,
  showPaymentMethod: true,
  articleSearchAllowSearchingByClassification: true,
  syncPackagingWhenAddingNewItem: true,
  documentOnCreateMakePDF: true,
  allowSigningAfterDocumentIsSaved: true,
  adminDefaultAcPriceRate: '1',
  appendToItemIfExists: true,
};

const warehouse: Settings = {
  pantheonDirection: 'IN',
  disallowPickingCustomer: true,
  articleDontShowPriceAnyWhere: true,
  showAllItemsIgnoringWarehouse: true,
  adminSerialNumbersAreNotAutomated: true,
  showAllDocumentsNotOnlyAnUserIns: true,
  treatIdentAsBarcode: true,
  adminIgnoreRebate1: true,
  adminIgnoreRebate2: true,
  adminIgnoreRebate3: true,
};

const workOrder: Settings = {
  pantheonDirection: 'OUT',
  warehouseName: 'SERVIS',
  showWOWorkersEntry: true,
  showBuyerOnWorkOrders: true,
  showReceiverOnWorkOrders: true,
  showSerialNumberSearchForWorkOrders: true,
  workOrderSpecificationPrefillTime: true,
  workOrderPrintSpecificationDuration: true,
  showAllDocumentsNotOnlyAnUserIns: true,
  documentOnCreateMakePDF: true,
};

const production: Settings = {
  pantheonDirection: 'OUT',
  warehouseName: 'SKL-ZG',
  filterByAcDept: 'PRO',
  showAllDocumentsNotOnlyAnUserIns: true,
  documentOnCreateMakePDF: true,
  documentOnCreateMakeBluetoothPrint: true,
};

const office: Settings = { hideWarehouseOverview: true, showAllDocumentsNotOnlyAnUserIns: true };

export const documentTypes: CompanyDocumentType[] = [
  {
    type: '0100',
    functionality: 'ORDERS',
    acName: 'Narudžba kupca',
    ...sale,
    showDeliveryMethod: true,
    showDeliveryDeadlineDays: true,
    showAcDoc1: true,
    acLinkDocName1: 'Broj narudžbenice',
    showLastNOrdersForCustomer: 5,
    showAllDocumentsNotOnlyAnUserIns: true,
    dateFilterType: 'THIS_MONTH',
    fields: [
      {
        name: 'Gradilište',
        fieldType: 'FT_STRING',
        arbitraryFieldLocation: 'ADDITIONAL_DOCUMENT_ENTRY_FIELD',
        fieldReference: 'acFieldSa',
      },
      {
        name: 'Iznos s PDV-om',
        jSValue: "(ctx.itemPrice * 1.25).toFixed(2) + ' EUR s PDV-om'",
        arbitraryFieldLocation: 'NEW_DOCUMENT_ITEM_LIST_AFTER_PRICE',
      },
      {
        name: 'Velika količina',
        jSValue: "ctx.item[2].quantity > 1000 ? 'Količina je veća od 1.000.' : ''",
        arbitraryFieldLocation: 'ON_ADD_NEW_DOCUMENT_ITEM_SHOW_WARNING',
      },
    ],
  },
  {
    type: '0110',
    functionality: 'ORDERS',
    acName: 'Terenska narudžba',
    ...sale,
    documentNote: 'Narudžba vlastitih kupaca',
    onlyShowSubjectsWhereLoggedInUserIsReferent: true,
    recommendToMakeCodebooksOffline: true,
    requireASignature: true,
    showDeliveryMethod: true,
    showContactEntry: true,
    showContactEmailEntry: true,
    useSquareArticlePicker: true,
    documentOnCreateMakeBluetoothPrint: true,
    prioritisePackageQuantityEntryField: true,
  },
  {
    type: '0200',
    functionality: 'ORDERS',
    acName: 'Narudžba dobavljaču',
    pantheonDirection: 'IN',
    warehouseName: 'SKL-ZG',
    showAllItemsIgnoringWarehouse: true,
    showAllDocumentsNotOnlyAnUserIns: true,
    acName3: 'Dobavljač',
    useDeadlineDateOnOverview: true,
  },
  {
    type: '3000',
    functionality: 'INVOICES',
    acName: 'Račun veleprodaja',
    ...sale,
    sendB2BAsEInvoice: true,
    adminAllowChangingItemPrice: true,
    mustFiscalize: true,
    acWorkPlace: 'VP1',
    acFiscalDevice: '1',
    showDeliveryMethod: true,
    showAcDoc1: true,
    showAcDoc1OnPrint: true,
    acLinkDocName1: 'Broj narudžbenice',
    showAcIdentOnPrint: true,
    insteadOfAcIdentTryToShowReceiversCodeAcCodeOnPrint: true,
    insteadOfIdentsAcNameTryToShowReceiversCodeAcNameOnPrint: true,
    fields: [
      {
        name: 'Način otpreme',
        fieldType: 'FT_STRING',
        fieldReference: 'acDelivery',
        arbitraryFieldLocation: 'ADDITIONAL_PDF_HEADER_FIELD',
      },
    ],
  },
  {
    type: '3100',
    functionality: 'INVOICES',
    acName: 'Račun maloprodaja',
    ...sale,
    warehouseName: 'MP-ZG',
    acIssuer: 'MP-ZG',
    acIssuerName: 'Prodavaonica Zagreb',
    isRetail: true,
    adminAllowChangingItemPrice: true,
    defaultQuantity: 1,
    mustFiscalize: true,
    acWorkPlace: 'MP1',
    acFiscalDevice: '1',
    defaultToThisCustomer: 'GOTOVINA',
    defaultPaymentMethod: '1',
    documentOnCreateMakePDF: false,
    documentOnCreateMakeBluetoothPrint: true,
    adminShowDailyIncome: true,
    adminItemQuantityMustBeInStock: true,
    articleSearchShowOnlyInStock: true,
    cardPaymentProvider: 'SOFT_POS7_PAY_ERSTE',
    thermalPrintShowCompanyImage: true,
    thermalPrintCompanyNameFontSizeHeight: 1,
  },
  {
    type: '3200',
    functionality: 'INVOICE_DELIVERY_NOTES',
    acName: 'Račun-otpremnica',
    ...sale,
    mustFiscalize: true,
    acWorkPlace: 'VP1',
    acFiscalDevice: '2',
    newNewDocumentInputType: true,
    requireASignature: true,
    documentOnCreateMakeBluetoothPrint: true,
    bluetoothPrintCopiesNumber: 2,
    showCustomersAcName2OnThermalPrint: true,
  },
  {
    type: '3300',
    functionality: 'DELIVERY_NOTES',
    acName: 'Otpremnica',
    ...sale,
    showDeliveryMethod: true,
    requireASignature: true,
    // Each scan is a line, and the lines of one article can be seen as one.
    appendToItemIfExists: false,
    showArticlesGroupedByCodeButSeparate: true,
    showAcKeyAndAcDoc1FromDocumentsLinkWithTypeInHeaderOnPrint: 'N',
    showDoc1FromItemsLinkedWithTypeItemDocLinkTypeOnPrint: 'N',
    saveUnsignedAsSignedPDF: true,
    warehousePositionTHeSetItemFieldName: 'AcFieldSb',
  },
  {
    type: '3310',
    functionality: 'DELIVERY_NOTES_FROM_ORDER',
    acName: 'Otpremnica po narudžbi',
    ...sale,
    orderAcWarehouseIsCopiedToMoveAcIssuer: true,
    copyOnlyLeftOverQuantity: true,
    transferLeftOverQuantityAfterShadowCopyIntoQuantityField: true,
    showAsCriticalErrorIfItemDoesNotExistOnSourceDocument: true,
    adminItemQuantityMustBeInStock: true,
    documentOnCreateMakeBluetoothPrint: true,
    printTicketNameOverride: 'very_simple_move_ticket',
  },
  {
    type: '3320',
    functionality: 'DELIVERY_NOTES_CONTROL',
    acName: 'Kontrola otpreme',
    ...warehouse,
    pantheonDirection: 'OUT',
    warehouseName: 'SKL-ZG',
    allowManualVerifyFromDocumentOverview: true,
  },
  { type: '3400', functionality: 'APPROVALS', acName: 'Odobrenje kupcu', ...sale, showAcDoc1: true, acLinkDocName1: 'Broj računa' },
  {
    type: '3500',
    functionality: 'QOJ_INVOICE',
    acName: 'Račun za vez',
    ...sale,
    hideWarehouseOverview: true,
    mustFiscalize: true,
    acWorkPlace: 'LUKA1',
    acFiscalDevice: '1',
    adminShowDailyIncome: true,
  },
  {
    type: '1000',
    functionality: 'WAREHOUSE_RECEIPT',
    acName: 'Primka',
    ...warehouse,
    disallowPickingCustomer: false,
    warehouseName: 'SKL-ZG',
    acReceiver: 'SKL-ZG',
    acReceiverName: 'Skladište',
    serialNumberDirectionIsInput: true,
    showAcDoc1: true,
    acLinkDocName1: 'Broj otpremnice dobavljača',
    allowGenericDocumentTypeImageAttachments: true,
  },
  {
    type: '2000',
    functionality: 'TRANSFER',
    acName: 'Međuskladišnica',
    ...warehouse,
    acType: 'E',
    disallowPickingCustomer: false,
    warehouseName: 'SKL-ZG',
    acIssuer: 'SKL-ZG',
    acIssuerName: 'Centralno skladište Zagreb',
    allowChangingWarehouse: true,
    adminItemQuantityMustBeInStock: true,
  },
  {
    type: '5000',
    functionality: 'INVENTORY',
    acName: 'Inventura',
    ...warehouse,
    warehouseName: 'SKL-ZG',
    acIssuer: 'SKL-ZG',
    allowChangingWarehouse: true,
    existingInventoryCheckDays: 7,
    appendToItemIfExists: true,
    warehousePositionTHeSetItemFieldName: 'acFieldSb',
  },
  {
    type: '6000',
    functionality: 'PRICE_CHANGE_RECORDS',
    acName: 'Zapisnik o promjeni cijena',
    ...warehouse,
    warehouseName: 'MP-ZG',
    articleDontShowPriceAnyWhere: false,
    adminAllowChangingItemPrice: true,
    isRetail: true,
  },
  {
    type: '7000',
    functionality: 'WOEX',
    acName: 'Radni nalog proizvodnje',
    ...production,
    printDocumentTitleOverride: 'Radni nalog',
  },
  {
    type: '7100',
    functionality: 'WOEX',
    acName: 'Račun proizvodnje',
    ...production,
    showPaymentMethod: true,
    mustFiscalize: true,
    acWorkPlace: 'PRO1',
    acFiscalDevice: '1',
  },
  { type: '8000', functionality: 'WORK_ORDERS_RECEPTION', acName: 'Prijem na servis', ...workOrder, requireASignature: true },
  {
    type: '8100',
    functionality: 'WORK_ORDERS_OPERATIVE',
    acName: 'Servisni nalog',
    ...workOrder,
    workOrderCanBeUnlocked: true,
    workOrderUnlockableStatus: '5',
    showInventoryNumberOnWorkOrders: true,
  },
  { type: '8200', functionality: 'BASE_WORK_ORDERS', acName: 'Radni nalog', ...workOrder, showCostBearerOnWorkOrders: true },
  { type: '8300', functionality: 'SELVARD_USER_WORK_ORDERS', acName: 'Moji radni nalozi', ...office },
  { type: '8400', functionality: 'FIXED_ASSETS', acName: 'Osnovna sredstva', ...office, hideWarehouseOverview: false },
  { type: '8500', functionality: 'WORK_FLOW_TASKS', acName: 'Zadaci', ...office },
  { type: '8600', functionality: 'DETACHED_OFFLINE_DOCUMENTS', acName: 'Izvanmrežni dokumenti', ...warehouse, warehouseName: 'SKL-ZG' },
  { type: '8700', functionality: 'FIS_BARCODE_SCANNING', acName: 'Povezivanje računa s otpremom', ...office },
  {
    type: '9000',
    functionality: 'TMN_DOCUMENTS_DIRECT',
    acName: 'Ulazni računi',
    ...office,
    tMNAnClassifIcationQid: 2,
    showAllDMSDocumentsForURAClassifications: true,
    allowDMSConfirmation: true,
    initiallyShowOnlyUnconfirmedDMSDocuments: true,
    dmsAcStatusIn: '1, 2, D',
    subjectDocumentListDocumentType: '1000',
    allowPullingDMSEInvoicesFromService: true,
    showDMSXMLItems: true,
    allowDMSXMLItemArticlePicking: true,
    allowDMSXMLItemDepartmentPicking: true,
    allowDMSXMLItemCostBearerPicking: true,
  },
  {
    type: '9100',
    functionality: 'TMN_DOCUMENTS_CLASSIFICATION_QUEUE',
    acName: 'Za razvrstavanje',
    ...office,
    allowDMSReclassification: true,
  },
  { type: '9200', functionality: 'TMN_DOCUMENTS_WEB', acName: 'Dokumenti na webu', ...office },
  {
    type: '9300',
    functionality: 'TMN_DOCUMENTS_DIRECT',
    acName: 'Ugovori, cjenici i otpremnice',
    ...office,
    delete: false,
    tMNAnClassifIcationQid: 5,
    allowDMSReclassification: true,
    allowDMSCRUDOnlyForUsersFiles: true,
  },
  {
    type: '3330',
    functionality: 'DELIVERY_NOTES',
    acName: 'Otpremnica na terminalu',
    ...sale,
    defaultQuantity: 1,
    useVerySmallMobileInterface: true,
    defaultPaymentMethod: '3',
    showAllDocumentsNotOnlyAnUserIns: true,
    historyViewIgnoredFilters: 'filterByUserOnAcReceiver',
  },
  {
    type: '3340',
    functionality: 'DELIVERY_NOTES',
    acName: 'Otpremnica po polici',
    ...sale,
    // Made of orders alone: a tap on one makes it, for the goods on one level of the shelves and the driver's own line.
    create: false,
    skipConfirmationOnShortcuts: true,
    showModifierCharacterPicker: true,
    modifierCharacterLabel: 'Razina police',
    showAcDeliveryMobileFilterOnDocumentList: true,
    filterByAcDelivery: true,
  },
  {
    type: '3010',
    functionality: 'INVOICES',
    acName: 'Račun na vlastitom obrascu',
    ...sale,
    mustFiscalize: true,
    acWorkPlace: 'VP1',
    acFiscalDevice: '3',
    printTicketNameOverride: 'pelto_invoice_pdf',
  },
  {
    type: '3350',
    functionality: 'DELIVERY_NOTES',
    acName: 'Otpremnica za Italiju',
    ...sale,
    documentOnCreateMakeA4Print: true,
    showItalianLabelsOnPrint: true,
    showAcIdentOnPrint: true,
    showQuantityTotalOnPrint: true,
    showItemAnNetWeightOnPrint: true,
    showItemAcCustomsTariffOnPrint: true,
  },
  { type: '3900', functionality: 'INVOICES', acName: 'Račun veleprodaja do 2024.', ...sale, isDisabled: true },
];

type PairSettings = Partial<Omit<DocumentTypePair, 'id' | 'fromId' | 'toId' | 'functionality'>>;

/** Which document becomes which: from, to. */
export const pairs: Record<'PICKING' | 'COPY', [from: string, to: string, settings?: PairSettings][]> = {
  PICKING: [
    ['0100', '3300', { adminAllowChangingItemPrice: true }],
    ['0110', '3300', { deliveryIsRequired: true }],
    ['0200', '1000'],
  ],
  COPY: [
    ['0100', '3310', { copyingFromAnotherIsAShadowCopy: true }],
    ['0100', '3000'],
    ['0110', '0100'],
    // One invoice for all that a customer got.
    ['3300', '3000', { allowSelectingMultipleDocumentsToCreateFrom: true }],
    ['3000', '3400'],
    ['0100', '7000'],
    ['8100', '3000'],
    ['0100', '3340'],
    // Everybody delivers what he took along himself.
    ['2000', '3330', { filterByUserOnAcReceiver: true }],
  ],
};

/** What stands in the menu of the new document flow: from these, to those. */
export const links = [
  { functionality: 'PICKING', from: ['0100', '0110'], to: ['3300'] },
  { functionality: 'COPY', from: ['0100', '0110', '3300'], to: ['3000'] },
  { functionality: 'COPY', from: ['0200'], to: ['1000'] },
  { functionality: 'COPY', from: ['3000'], to: ['3400'] },
] as const;

/** Sheets of labels and what is drawn on them; the stock browser prints them. Lengths in hundredths of a millimetre. */
export const labels = {
  sheets: [
    { id: 1, name: 'A4, 3 × 8 naljepnica', manufacturer: 'Herma', manufacturerId: '4614', ...sheet(7000, 3700, 3, 8, 0, 50) },
    { id: 2, name: 'A4, 2 × 7 naljepnica', manufacturer: 'Avery', manufacturerId: 'L7163', ...sheet(9910, 3810, 2, 7, 465, 1515) },
  ],
  compositions: [
    {
      name: 'Šifra, naziv i cijena',
      sVGTemplate: `var text = function (value) { return String(value || '').replace(/&/g, '&amp;').replace(/</g, '&lt;'); };
'<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 280 148">' +
  '<text x="12" y="36" font-size="20">' + text(ctx.item.acIdent) + '</text>' +
  '<text x="12" y="72" font-size="18">' + text(ctx.item.acName).slice(0, 28) + '</text>' +
  '<text x="12" y="124" font-size="36" font-weight="bold">' + Number(ctx.item.anRtPrice || 0).toFixed(2).replace('.', ',') + ' €</text>' +
'</svg>'`,
    },
  ],
};

function sheet(lWidth: number, lHeight: number, nCols: number, nRows: number, lLeft: number, lUpper: number) {
  const continuousOrSingleSheet = 'SINGLE_SHEET' as const;
  return {
    continuousOrSingleSheet,
    lWidth,
    lHeight,
    lHDist: lWidth,
    lVDist: lHeight,
    nCols,
    nRows,
    lLeft,
    lUpper,
    lPWidth: 21000,
    lPHeight: 29700,
  };
}
