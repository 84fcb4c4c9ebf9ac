import { useUser } from '../session/session.ts';
import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { open, type PageTable } from '../ui/navigation.tsx';
import { SettingsExecutableButton, SettingsNavigationButton } from '../ui/rows/settings.tsx';
import { type DiagnosticsRow, rowsFor } from './rows.ts';
import { tell } from './tell.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    diagnostics: PageProps;
  }
}

/** The page on which testers find out why something doesn't work. */
export default function DiagnosticsPage(_: PageTable['diagnostics']) {
  return (
    <PageFrame wide title={byKey('diagnostics')} data-testid="diagnostics">
      {rowsFor(useUser()).map((row) => (
        <Row key={row.title} {...row} />
      ))}
    </PageFrame>
  );
}

function Row({ title, does }: DiagnosticsRow) {
  if ('waitFor' in does) return <SettingsExecutableButton title={title} run={does.waitFor} />;
  return <SettingsNavigationButton title={title} onClick={() => tell('opens' in does ? () => open(does.opens) : does.run)} />;
}
