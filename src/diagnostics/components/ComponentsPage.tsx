/*
 * The upper part opens dialogs, pickers and pages on a press, and the lower part draws the gallery
 * twice, once for each theme. The page keeps no state and does nothing with what the tester
 * answers or picks.
 */
import { byKey } from '../../text/texts.ts';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { SettingsButton, SettingsNavigationButton, SettingsTitle } from '../../ui/rows/settings.tsx';
import { Gallery } from './Gallery.tsx';

/**
 * Adds the name under which open can reach this page, with no properties of its own to pass.
 */
declare module '../../ui/navigation.tsx' {
  interface PageTable {
    components: PageProps;
  }
}

/** Dialogs, pickers and fields, and below them every element that screens are made of, in light and dark, so that a person can look at them. */
export default function ComponentsPage(_: PageTable['components']) {
  // The grid at the end puts the galleries side by side once two columns of 360 px and the gap of
  // 8 fit, which takes 728 px; below that they stand one under the other. The min with 100% keeps
  // a column from growing wider than a screen narrower than 360 px.
  return (
    <PageFrame title={byKey('components_testing')}>
      <SettingsTitle title={byKey('info_alerts')} />
      <SettingsButton title={byKey('informations')} onClick={() => showInfo('INFO')} />
      <SettingsButton title={byKey('info_without_content')} onClick={() => showInfo(undefined, { title: 'Samo naslov!' })} />
      <SettingsButton title={byKey('info_from_the_bottom')} onClick={() => showInfo('Hello', { atBottom: true })} />
      <SettingsTitle title={byKey('confirm_alerts')} />
      <SettingsButton title="Confirm običan" onClick={() => confirm('Želite li?')} />
      <SettingsButton
        title="Option picker"
        onClick={() => showOptionPicker('Opcije', ['Opcija 1', 'Opcija 2', 'Opcija 3'], (option) => option)}
      />
      <SettingsNavigationButton title="" value="Novi picker" onClick={() => open('customerPicker', {})} />
      <SettingsNavigationButton title="Potpisivanje" onClick={() => open('signing')} />
      <SettingsTitle title="Neumorphic TextField" />
      <TextField label="Unesite tekst" />
      <TextField hint=" " />
      <div style={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 360px), 1fr))', gap: 8 }}>
        <Gallery theme="light" />
        <Gallery theme="dark" />
      </div>
    </PageFrame>
  );
}
