/*
 * Draws the rows, cards, buttons and settings of the app with sample data, in the states that they
 * can take. Many presses lead to a handler without effect, and a wait of one second takes the
 * place of real work where a busy state is to be seen. The settings keep their values in state, so
 * their switches and steppers answer the tester, while the number of card columns follows the room
 * there is.
 */
import AddIcon from '@mui/icons-material/Add';
import BarChartIcon from '@mui/icons-material/BarChart';
import PrintIcon from '@mui/icons-material/Print';
import SearchIcon from '@mui/icons-material/Search';
import SendIcon from '@mui/icons-material/Send';
import IconButton from '@mui/material/IconButton';
import { useState } from 'react';
import { PalletBar } from '../../pallets/PalletBar.tsx';
import { BigMaterialButton, BigMaterialTextButton, VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { chunk, useColumns } from '../../ui/columns.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { HasWayBack } from '../../ui/frames/wayBack.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { ListItem, SquareListItem } from '../../ui/rows/ListItem.tsx';
import { MenuCard } from '../../ui/rows/MenuCard.tsx';
import {
  SettingsButton,
  SettingsCheckbox,
  SettingsExecutableButton,
  SettingsNavigationButton,
  SettingsStepper,
  SettingsSwitch,
  SettingsTitle,
  SettingsTitleAndSubtitle,
  SettingsTitleAndSubtitleButton,
  SettingsToggle,
} from '../../ui/rows/settings.tsx';
import {
  BigNumberAndTwoRowText,
  BottomTotalCardPart,
  Figures,
  HeaderText,
  HorizontalListItemBodyText,
  ListItemBodyText,
  ListItemHeader,
  ListItemHeaderText,
  SpacedHorizontalText,
} from '../../ui/rows/textBlocks.tsx';
import type { Tick } from '../../ui/rows/tick.ts';
import { colors } from '../../ui/theme.ts';

/**
 * Resolves after 1000 ms and never rejects, so a trial that is to fail has to add the rejection
 * itself.
 */
const later = () => new Promise((resolve) => setTimeout(resolve, 1000));
/**
 * For elements that should be pressable without any effect. Where it is left out, that is the
 * state on show, as with the button 'Ne može se pritisnuti'.
 */
const doNothing = () => {};

/**
 * The order here is the order on screen. Rows, Buttons and Cards bring their own HeaderText, and
 * so must a new part that is to have such a heading.
 */
export default function RowsSection() {
  return (
    <>
      <Page />
      <Rows />
      <Buttons />
      <Cards />
      <Pallets />
      <Settings />
    </>
  );
}

/**
 * Two opposite cases: a pallet without a handler, and a handler without a pallet.
 */
const Pallets = () => (
  <>
    <PalletBar pallet={{ shortCode: 'P-26-0417' }} />
    <PalletBar pallet={undefined} onClick={doNothing} />
  </>
);

/**
 * A whole page frame inside a section: the box of 400 px gives it a height, and HasWayBack tells
 * it that there is a page to go back to, whatever is true of the page around it. 'Spremi' runs the
 * wait under the overlay, so the overlay can be seen for about a second.
 */
const Page = () => (
  <HasWayBack value={true}>
    <div style={{ height: 400, border: '1px solid var(--mui-palette-divider)' }}>
      <PageFrame
        title="Izdatnice"
        subtitle="Skladište Zagreb, siječanj 2025."
        actions={
          <>
            <IconButton color="inherit" aria-label="Traži">
              <SearchIcon />
            </IconButton>
            <IconButton color="inherit" aria-label="Ispis">
              <PrintIcon />
            </IconButton>
          </>
        }
        bottom={
          <>
            <BigMaterialButton text="Odustani" color="inherit" onClick={doNothing} />
            <BigMaterialButton text="Spremi" onClick={() => withOverlay(later)} />
          </>
        }
      >
        <Document number="25-010-000123" customer="Vodovod i kanalizacija d.o.o. Split" total="12.480,50" />
        <Document number="25-010-000122" customer="Pekara Kod Đure" total="318,00" selected />
        <Document number="25-010-000121" customer="Kamen Benkovac d.d." total="0,00" faded />
        <VamoFloatingActionButton icon={<AddIcon />} tooltip="Nova izdatnica" onClick={doNothing} />
      </PageFrame>
    </div>
  </HasWayBack>
);

/**
 * The total is finished text, so '12.480,50' is shown as written and nothing is computed from it.
 */
interface DocumentProps {
  number: string;
  customer: string;
  total: string;
  selected?: boolean;
  faded?: boolean;
}

/**
 * The selected mark goes to the whole row, the faded one to the total alone. The number is used
 * twice, as the header and as the name given to the row along with onDelete.
 */
const Document = ({ number, customer, total, selected, faded }: DocumentProps) => (
  <ListItem
    selected={selected}
    onClick={doNothing}
    onDelete={doNothing}
    name={number}
    header={<ListItemHeader text={number} end="14. 1. 2025." />}
    body={
      <Figures>
        <ListItemBodyText text={customer} label="Kupac" />
        <ListItemBodyText text={total} label="EUR" textAlign="end" bold faded={faded} />
      </Figures>
    }
  />
);

/**
 * The amounts here are finished texts except the last, 12480.5, which is a number and leaves the
 * formatting to BottomTotalCardPart. The squares take their height from the grid's rows of 96 px.
 */
const Rows = () => (
  <>
    <HeaderText text="Rows" />
    <ListItem errored header={<ListItemHeaderText text="Nije poslano" />} body={<ListItemBodyText text="ACC-7781" label="Račun" error />} />
    <ListItem succeeded header={<ListItemHeaderText text="Fiskalizirano" />} />
    <ListItem
      warning
      header={<ListItemHeaderText text="Nedostaje 3 kom" big />}
      body={<HorizontalListItemBodyText label="Artikl" text="Vijak M8 × 40, pocinčani" />}
      footer={<ListItemBodyText text="Polica A-12" label="Lokacija" description="Zadnji pregled: jučer" />}
    />
    <ListItem onClick={doNothing} header={<ListItemHeaderText text="Only a header" />} />
    <div style={{ display: 'grid', gridTemplateColumns: '1fr 1fr', gridAutoRows: 96, gap: 8 }}>
      <SquareListItem onClick={doNothing} header="Gotovina" body={<b>120,00</b>} />
      <SquareListItem selected onClick={doNothing} header="Kartica" body={<b>80,00</b>} />
    </div>
    <SpacedHorizontalText label="Osnovica" value="1.000,00" />
    <SpacedHorizontalText label="Ukupno" value="1.250,00" bold="both" />
    <SpacedHorizontalText label="IBAN" value="HR12 1001 0051 8630 0016 0" copyable />
    <BottomTotalCardPart label="Ukupno" amount={12480.5} />
  </>
);

/**
 * Colours come either as names, such as 'error', or as values from the theme. The box at the end
 * is positioned and 88 px high, so that a button placed absolutely takes its corner from this box
 * and not from the page.
 */
const Buttons = () => (
  <>
    <HeaderText text="Buttons" />
    <div style={{ display: 'grid', gap: 8 }}>
      <BigMaterialButton text="Zaključi dokument" onClick={doNothing} />
      <BigMaterialButton text="Ne može se pritisnuti" />
      <BigMaterialButton text="Obriši" color="error" onClick={doNothing} />
      <BigMaterialButton text="Pošalji" color={colors.yellowColor} trailingIcon={<SendIcon />} onClick={doNothing} />
      <BigMaterialButton text="Ispis" color={colors.blue} icon={<PrintIcon />} onClick={doNothing} />
      <BigMaterialTextButton overline="Kupac" text="Pekara Kod Đure" subtitle="Ilica 12, Zagreb" onClick={doNothing} />
      <BigMaterialTextButton overline="Datum" text="-" errorText="Obavezno polje" boldError onClick={doNothing} />
      <BigMaterialTextButton overline="Skladište" text="Zagreb" />
    </div>
    <div style={{ position: 'relative', height: 88 }}>
      <VamoFloatingActionButton icon={<AddIcon />} label="Novi kupac" onClick={doNothing} />
    </div>
  </>
);

/**
 * The ref ties useColumns to the outer div, and chunk cuts the colours into lines of as many cards
 * as there are columns. Seven colours in three columns would give lines of 3, 3 and 1; the last
 * still has three tracks, so its single card keeps a third of the width instead of stretching. A
 * line's key is the name of its first colour.
 */
function Cards() {
  const { ref, columns } = useColumns<HTMLDivElement>({ useWiderColumns: true });
  return (
    <>
      <HeaderText text="Cards" />
      <div ref={ref} style={{ display: 'grid', gap: 8 }}>
        {chunk(Object.entries(colors), columns).map((line) => (
          <div key={line[0]?.[0]} style={{ display: 'grid', gridTemplateColumns: `repeat(${columns}, 1fr)`, gap: 8 }}>
            {line.map(([name, color]) => (
              <MenuCard key={name} color={color} selected={name === 'blue'} onClick={doNothing}>
                <div style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
                  <BarChartIcon />
                  <ListItemBodyText text={name} label={color} />
                </div>
              </MenuCard>
            ))}
          </div>
        ))}
        <MenuCard color={colors.primaryColor} onDelete={doNothing} name="Artikl">
          <BigNumberAndTwoRowText number="1" topText="Skenirajte" bottomText="kod s podnožja terminala" onQrPressed={doNothing} />
        </MenuCard>
      </div>
    </>
  );
}

function Settings() {
  const [isOn, setIsOn] = useState(true);
  // One of the options 5, 15 and 30 offered below, so the toggle starts on a match.
  const [minutes, setMinutes] = useState(15);
  const [copies, setCopies] = useState(1);
  // Starts in the third state, neither true nor false, which the checkbox accepts through
  // threeStates.
  const [tick, setTick] = useState<Tick>(null);
  // Clearing sets undefined, which the row below receives as null: undefined would be the same as
  // giving no value at all, as 'Neposlani dokumenti' does.
  const [customer, setCustomer] = useState<string | undefined>('Pekara Kod Đure');
  // The promise settles a second after the press, and the tick is set only after the wait, so the
  // old one stays until then, as it would with a slow server.
  const changeLater = async (value: Tick) => {
    await later();
    setTick(value);
  };
  // The two executable buttons show both ends: 'Provjeri vezu' succeeds after a second, 'Pošalji
  // sve' waits as long and then rejects with an error. The negative margin widens the block by 8
  // px on either side.
  return (
    <div style={{ marginInline: -8 }}>
      <SettingsTitle title="Ispis i slanje" />
      <SettingsNavigationButton title="Pisač" value="Star TSP143" note="Bluetooth" onClick={doNothing} />
      <SettingsNavigationButton title="Kupac" value={customer ?? null} onClick={doNothing} onClear={() => setCustomer(undefined)} />
      <SettingsNavigationButton title="Neposlani dokumenti" badge="3" onClick={doNothing} />
      <SettingsNavigationButton title="Verzija" value="1.0.0" />
      <SettingsSwitch title="Automatski ispis nakon zaključenja dokumenta" value={isOn} onChange={setIsOn} />
      <SettingsToggle title="Osvježavanje" value={minutes} options={[5, 15, 30]} suffix=" min" onChange={setMinutes} />
      <SettingsStepper title="Broj kopija" value={copies} min={1} onChange={setCopies} />
      <SettingsCheckbox title="Provjereno" value={tick} threeStates info="Vrijedi za sve artikle." onChange={changeLater} />
      <SettingsCheckbox title="Zaključano" value={true} disabled onChange={doNothing} />
      <SettingsExecutableButton title="Provjeri vezu" run={later} />
      <SettingsExecutableButton
        title="Pošalji sve"
        run={() => later().then(() => Promise.reject(new Error('Nema veze s poslužiteljem')))}
      />
      <SettingsTitleAndSubtitle title="Demo d.o.o." subtitle="Tvrtka" />
      <SettingsTitleAndSubtitleButton title="+385 1 234 5678" subtitle="Podrška" onClick={doNothing} />
      <SettingsButton title="Odjava" destructive onClick={doNothing} />
    </div>
  );
}
