/*
 * Opens dialogs, messages, sheets and pictures with sample texts, and below them draws error boxes
 * and a master and detail view. The trials are functions, so nothing opens until one is run, and
 * each returns what its dialog gives. The same three warehouses feed the option pickers, the plain
 * sheet and the master and detail view.
 */
import PersonIcon from '@mui/icons-material/PersonOutlined';
import type { ReactNode } from 'react';
import { showFormDialog } from '../../ui/dialogs/formDialog.tsx';
import { showHtml } from '../../ui/dialogs/htmlPage.tsx';
import { confirm, confirmForPop, showError, showInfo, showSnackBar, showToast } from '../../ui/dialogs/messages.tsx';
import { OptionRow, showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { showDraggableSheet, showSheet } from '../../ui/dialogs/sheets.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { MasterDetail } from '../../ui/frames/MasterDetail.tsx';
import { showImage } from '../../ui/frames/pictures.tsx';
import { open } from '../../ui/navigation.tsx';
import { Trials } from './Trials.tsx';

/**
 * The name also serves as the React key in the lists below, so two warehouses must not share one.
 */
interface Warehouse {
  name: string;
  place: string;
  stocktaking?: boolean;
}

const warehouses: Warehouse[] = [
  { name: 'Glavno skladište', place: 'Zagreb, Radnička cesta 80' },
  { name: 'Veleprodaja Split', place: 'Solin, Kralja Zvonimira 109', stocktaking: true },
  { name: 'Maloprodaja Rijeka', place: 'Rijeka, Korzo 14' },
];

/**
 * Shared by the confirm trials, so that they differ in their options alone and can be compared.
 */
const question = 'Dokument 26-0100-000123 ima 14 nespremljenih stavki. Želite li ga zatvoriti?';
const receipt = '<h2>Demo d.o.o.</h2><p>Račun 123/1/1</p><table><tr><td>Kava u zrnu 1 kg</td><td>2 × 14,90</td></tr></table>';

const messages = {
  confirm: () => confirm(question),
  'confirm, destructive': () => confirm(question, { destructive: true }),
  'confirm, no is destructive': () => confirm(question, { noIsDestructive: true }),
  'confirm, critical': () => confirm(question, { critical: true }),
  'confirm before leaving': () => confirmForPop(question, { mustBeYesToPop: true }),
  error: () => showError('Poslužitelj trenutno nije dostupan'),
  'error, critical': () => showError('Račun nije fiskaliziran. Ne izdajte ga kupcu.', { critical: true }),
  info: () => showInfo('Cijena vrijedi do 31. 12. 2026.'),
  'info at the bottom': () => showInfo('Cijena vrijedi do 31. 12. 2026.', { atBottom: true }),
  toast: () => showToast('Kopirano u međuspremnik'),
  'snack bar, danger': () => showSnackBar('Skener nije spojen', { danger: true }),
  'snack bar, action': () =>
    showSnackBar('Stavka je obrisana', { action: { label: 'Vrati', run: () => showToast('Stavka je vraćena') }, duration: 8000 }),
  'option picker': () => showOptionPicker('Skladište', warehouses, ({ name }) => name, { mapToSubtitle: ({ place }) => place }),
  'option picker, everything': () =>
    showOptionPicker('Skladište', warehouses, ({ name }) => name, {
      text: 'Roba se skida sa skladišta koje ovdje odaberete.',
      mapToSubtitle: ({ place }) => place,
      // True for 'Veleprodaja Split' and undefined for the other two, which do not carry the mark.
      isInError: ({ stocktaking }) => stocktaking,
      // The comparison turns any answer but a clear yes into false. The array itself is left
      // alone, so a removed warehouse is there again at the next opening.
      onDelete: ({ name }) => confirm(`Ukloniti ${name}?`, { destructive: true }).then((yes) => yes === true),
      // Closes without a value, so picking 'Bez skladišta' gives no warehouse instead of a made-up
      // one.
      showCustomOption: (close) => <OptionRow title="Bez skladišta" icon={<PersonIcon />} onPick={() => close()} />,
      showDismiss: true,
      showClearButton: true,
    }),
  'option picker, empty': () => showOptionPicker('Skladište', [], String, { emptyText: 'Nemate pravo ni na jedno skladište.' }),
  // The dialog holds the contact and hands it in for each drawing. A field reports just its own
  // part, so change({ phone }) carries no name. The name is required, while the phone has no rule
  // and may stay empty.
  form: () =>
    showFormDialog('Novi kontakt', { name: '', phone: '' }, (contact, change) => (
      <>
        <TextField label="Ime i prezime" value={contact.name} onChange={(name) => change({ name })} rules={{ required: true }} />
        <TextField label="Telefon" value={contact.phone} onChange={(phone) => change({ phone })} />
      </>
    )),
  sheet: () => showSheet(() => warehouses.map(({ name, place }) => <p key={name}>{`${name}: ${place}`}</p>)),
  'draggable sheet': () => showDraggableSheet((close) => warehouseRows.map((row) => <OptionRow key={row} title={row} onPick={close} />)),
  image: () => showImage(picture()),
  'image page': () => open('image', { picture: { blob: picture() }, title: 'Kava u zrnu 1 kg', description: 'Slikano u skladištu' }),
  'html text': () => showHtml(receipt),
};

/**
 * The master side passes a whole warehouse to select, and the detail side is drawn from it. Before
 * the first pick there is none, so the detail side asks for one. The heights of the stages are
 * fixed so that these elements have a place to fill.
 */
export default function MessagesSection() {
  return (
    <>
      <Trials functions={messages} />
      <Stage height={160}>
        <ErrorBox text="Dokumenti se nisu učitali" onRetry={() => showToast('Učitavanje')} />
      </Stage>
      <Stage height={160}>
        <ErrorBox text="Nema priloga" warning />
      </Stage>
      <Stage height={240}>
        <MasterDetail<Warehouse>
          master={(select) => warehouses.map((one) => <OptionRow key={one.name} title={one.name} onPick={() => select(one)} />)}
          detail={(selected) => <p style={{ padding: 16 }}>{selected ? `${selected.name}, ${selected.place}` : 'Odaberite skladište'}</p>}
        />
      </Stage>
    </>
  );
}

/**
 * The index starts at 0, hence the + 1: the rows run from 'Polica 1' to 'Polica 20', a list long
 * enough to try dragging and scrolling. The texts are unique because they are also the keys.
 */
const warehouseRows = Array.from({ length: 20 }, (_, index) => `Polica ${index + 1}`);

/** For what fills the place that it is given. */
const Stage = ({ height, children }: { height: number; children: ReactNode }) => <div style={{ height, margin: '16px 0' }}>{children}</div>;

/**
 * Builds the picture in memory, so the image trials need neither a file nor the network. The type
 * must stay, since a browser draws a blob as an SVG image only if it is declared as one. Each call
 * makes a new blob.
 */
const picture = () =>
  new Blob(['<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 200"><rect width="320" height="200" fill="#812990"/></svg>'], {
    type: 'image/svg+xml',
  });
