import { changeSettings } from '../session/session.ts';
import { byKey } from '../text/texts.ts';
import type { PlainPage } from '../ui/navigation.tsx';
import {
  SettingsButton,
  SettingsCheckbox,
  SettingsNavigationButton,
  SettingsStepper,
  SettingsSwitch,
  SettingsToggle,
} from '../ui/rows/settings.tsx';
import type { RowOfSettings, Situation } from './rows.ts';

interface SettingsRowProps {
  row: RowOfSettings;
  situation: Situation;
  /** The page that lies open beside the list. */
  openPage?: PlainPage;
  openBeside: (page: PlainPage) => void;
}

export function SettingsRow({ row, situation, openPage, openBeside }: SettingsRowProps) {
  const { settings } = situation;
  const named = { title: byKey(row.label), 'data-testid': `settings_${row.id}` };

  if ('switch' in row) {
    return (
      <SettingsSwitch {...named} value={settings[row.switch] ?? false} onChange={(value) => changeSettings({ [row.switch]: value })} />
    );
  }
  if ('tick' in row) {
    const { tick, info, threeStates } = row;
    return (
      <SettingsCheckbox
        {...named}
        value={settings[tick]}
        threeStates={threeStates}
        info={info && byKey(info)}
        onChange={(value) => changeSettings({ [tick]: value })}
      />
    );
  }
  if ('oneOf' in row) {
    return (
      <SettingsToggle
        {...named}
        value={row.inForce(settings[row.of])}
        options={row.oneOf}
        onChange={(value) => changeSettings({ [row.of]: value })}
      />
    );
  }
  if ('stepper' in row) {
    const { stepper, min, usual } = row;
    return (
      <SettingsStepper {...named} value={settings[stepper] ?? usual} min={min} onChange={(value) => changeSettings({ [stepper]: value })} />
    );
  }
  if ('button' in row) {
    const isReady = !row.ready || row.ready(settings);
    return <SettingsButton {...named} destructive={row.destructive} onClick={isReady ? row.button : undefined} />;
  }
  const { opens, run, value, badge } = row;
  return (
    <SettingsNavigationButton
      {...named}
      value={value && (value(situation) ?? null)}
      badge={badge?.(situation)}
      selected={opens !== undefined && opens === openPage}
      onClick={opens ? () => openBeside(opens) : run}
    />
  );
}
