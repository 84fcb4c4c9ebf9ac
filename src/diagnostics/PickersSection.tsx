/*
 * Opens the app's pickers one by one, some directly and some after a document type has been
 * chosen. Each trial hands back what its picker gives, so the picked value reaches Trials.
 */
import { documentTypeTitle } from '../documents/documentTypes.ts';
import { pickImageSource } from '../files/pickAnyFiles.tsx';
import { pickClassification } from '../files/pickClassification.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { open } from '../ui/navigation.tsx';
import { Trials } from './Trials.tsx';

/** Many pickers work as the settings of a document type want it. */
async function forDocumentType<Picked>(pick: (type: DocumentType) => Promise<Picked>) {
  const user = currentUser();
  const type = await showOptionPicker('Vrsta dokumenta', documentTypes(user), (type) => documentTypeTitle(type, user?.mobileSettings));
  // With no type chosen the second picker stays closed, and the empty choice is returned in place
  // of a pick.
  return type && pick(type);
}

/**
 * The entries are functions, so nothing opens until one is run. pickImageSource stands here
 * without a wrapper and would receive any arguments that Trials passes; the others take none.
 */
const pickers = {
  customer: () => open('customerPicker', {}),
  'customer of a document': () => forDocumentType((type) => open('customerPicker', { type, role: 'receiver' })),
  supplier: () => open('customerPicker', { only: 'suppliers' }),
  department: () => open('customerPicker', { only: 'departments' }),
  'customer, also for once': () => open('customerPicker', { allowsOneOff: true }),
  'all customers, with new ones': () => forDocumentType((type) => open('customerPicker', { type, showSubjectAdd: true })),
  warehouse: () => open('warehousePicker'),
  article: () => forDocumentType((type) => open('articlePicker', { type })),
  'post code': () => open('postCodePicker'),
  'ERP user, searched for': () => open('userPicker'),
  'ERP user, from all': () => open('userList'),
  classification: () => pickClassification(),
  'source of a picture': pickImageSource,
  'problem report': () => open('problemReportPicker'),
};

export default function PickersSection() {
  return <Trials functions={pickers} />;
}
