/*
 * Shows text fields with their rules and states, dialogs for typing text, and the output of the
 * number and date formats. The customer form starts with some values that break their rules, such
 * as '-2,5' for a positive number and '24' for an hour up to 23, so that a press of its button has
 * something to report. The search text and the password's visibility are the state kept here.
 */
import ArrowDropDownIcon from '@mui/icons-material/ArrowDropDown';
import QrCodeIcon from '@mui/icons-material/QrCodeScanner';
import VisibilityIcon from '@mui/icons-material/Visibility';
import IconButton from '@mui/material/IconButton';
import { useState } from 'react';
import { formatDate, formatDateTime, formatMoney, formatNumber, formatPercent } from '../../text/format.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { SearchField } from '../../ui/fields/SearchField.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { open } from '../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { Trials } from './Trials.tsx';

/**
 * The constants used here stand further down, which works because the body runs only after the
 * whole module has been evaluated.
 */
export default function FieldsSection() {
  return (
    <>
      <Customer />
      <Texts />
      <Trials functions={dialogs} />
      <Formats />
    </>
  );
}

/** Press the button: every field says what is wrong with it. */
const Customer = () => (
  <Form onSubmit={() => showToast('Sve je ispravno')}>
    <TextField label="Naziv kupca" rules={{ required: true, max: 30 }} autoComplete="off" />
    <TextField label="OIB" rules={{ required: true, oib: true }} clearable />
    <TextField label="E-pošta" hint="ime@tvrtka.hr" rules={{ email: true }} value="ana.anic" />
    <TextField label="Količina" rules={{ required: true, number: 'decimal', positive: true, max: 500 }} value="-2,5" end="kg" />
    <TextField label="Rok trajanja" hint="dd.MM.yyyy" rules={{ dates: ['dd.MM.yyyy'] }} mask="##.##.####" inputMode="numeric" />
    <TextField
      label="Vrsta kupca"
      rules={{ required: true }}
      readOnly
      onClick={chooseNothing}
      end={
        <IconButton aria-label="Odaberi" onClick={chooseNothing}>
          <ArrowDropDownIcon />
        </IconButton>
      }
    />
    <div style={{ display: 'grid', gridTemplateColumns: '88px 88px', gap: 8 }}>
      <TextField label="Sati" rules={{ number: 'whole', min: 0, max: 23, compact: true }} value="24" />
      <TextField label="Minuta" rules={{ number: 'whole', min: 0, max: 59, compact: true }} value="30" />
    </div>
    <BigMaterialButton type="submit" text="Provjeri" fullWidth />
  </Form>
);

/**
 * Called by both the field and the arrow in it. It fills in nothing, so the read-only customer
 * kind stays empty and its required rule keeps applying.
 */
const chooseNothing = () => showToast('Ovdje se otvara popis');

/**
 * The search text comes up from the field through onChange and goes down into the line under it,
 * which shows ' - ' while the text is empty.
 */
function Texts() {
  const [search, setSearch] = useState('');
  // Starts as true, so the password is masked until the eye is pressed. The switch changes just
  // the type of the input, not its value.
  const [isHidden, setIsHidden] = useState(true);
  return (
    <div style={{ display: 'grid', gap: 8, marginBlock: 16 }}>
      <SearchField hint="Traži artikl" onChange={setSearch} />
      <SpacedHorizontalText label="Traži se" value={search || ' - '} />
      <TextField
        label="Korisničko ime ili e-pošta"
        value="ana.anic@demo.hr"
        autoComplete="username"
        fieldSuffix={
          <IconButton aria-label="Skeniraj">
            <QrCodeIcon />
          </IconButton>
        }
      />
      <TextField
        label="Lozinka"
        type={isHidden ? 'password' : 'text'}
        value="lozinka"
        autoComplete="current-password"
        end={
          <IconButton aria-label="Prikaži lozinku" onClick={() => setIsHidden(!isHidden)}>
            <VisibilityIcon />
          </IconButton>
        }
      />
      <TextField label="Napomena" labelEnd="na računu" hint="Što kupac treba znati" minLines={2} maxLines={5} />
      <TextField label="Broj dokumenta" value="26-0100-000123" disabled />
    </div>
  );
}

/**
 * The keys serve as names of the trials. The last entry answers with the length of the text, so
 * 'Kava' gives '4 znakova'; length counts UTF-16 units, so some symbols count as two.
 */
const dialogs = {
  'manual input': () => showManualInputDialog('Barkod artikla', { lines: 1 }),
  'manual input, everything': () =>
    showManualInputDialog('Napomena uz odbijanje', {
      baseValue: 'Cijena nije po ugovoru.',
      hint: 'Razlog',
      lines: 5,
      bottomText: 'Poruku vidi tko je dokument poslao.',
      // Closes without a value, so this way out hands over no text, not even the one already
      // typed.
      topAction: (close) => (
        <IconButton aria-label="Skeniraj" onClick={() => close()}>
          <QrCodeIcon />
        </IconButton>
      ),
      // Gives false for empty text and true for anything else, a single space included.
      onConfirm: (text) => text !== '',
    }),
  'multiline text': () => open('multilineTextEntry', { onPlay: async (text) => `${text.length} znakova` }),
};

/**
 * Months count from zero, so 11 is December. The date is built in local time, so the day stays the
 * 31st in whatever time zone the device is set to.
 */
const newYearsEve = new Date(2026, 11, 31, 18, 30);

/**
 * The first number has a sign, a thousand and fewer decimals than the three asked for, so one line
 * shows how each of these is handled.
 */
const Formats = () => (
  <>
    <SpacedHorizontalText label="Količina" value={formatNumber(-1234.5, { decimalDigits: 3, suffix: 'kg' })} />
    <SpacedHorizontalText label="Iznos" value={formatMoney(1234.5)} />
    <SpacedHorizontalText label="Rabat" value={formatPercent(0.125)} />
    <SpacedHorizontalText label="Datum" value={formatDate(newYearsEve)} />
    <SpacedHorizontalText label="Datum i vrijeme" value={formatDateTime(newYearsEve)} />
  </>
);
