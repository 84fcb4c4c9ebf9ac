import CopyIcon from '@mui/icons-material/ContentCopy';
import { documentTypeTitle } from '../../documents/documentTypes.ts';
import { useUser } from '../../session/session.ts';
import type { MobileSettings, User } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { open } from '../../ui/navigation.tsx';
import { EntryCard } from '../EntryCard.tsx';
import { featureButton } from '../featureButton.tsx';
import { groupIcons } from '../icons.ts';
import { colorOf, groupColors } from '../kinds.ts';
import { MenuGrid } from '../MenuGrid.tsx';
import { NoDocumentTypes } from '../NoDocumentTypes.tsx';
import { type FlowEntry, type FlowGroup, featuresOfEntry, flowGroups, isOnItsOwn, leadsToNew } from './entries.ts';
import { openEntry, openFeature, openTarget } from './taps.ts';

/** The menu of the new document flow: from which documents to which. */
export function FlowMenu({ user }: { user: User }) {
  const groups = flowGroups(user);
  if (!groups.length) return <NoDocumentTypes />;
  return (
    <MenuGrid>
      {groups.map((group) => (
        <FlowGroupCard key={group.group} group={group} alone={groups.length === 1} />
      ))}
    </MenuGrid>
  );
}

export const FlowEntries = ({ entries }: { entries: FlowEntry[] }) => (
  <MenuGrid>
    {entries.map((entry) => (
      <FlowEntryCard key={entry.link ? `link ${entry.link.id}` : entry.to[0]?.id} entry={entry} alone={entries.length === 1} />
    ))}
  </MenuGrid>
);

function FlowGroupCard({ group: { group, entries }, alone }: { group: FlowGroup; alone: boolean }) {
  const [first, ...others] = entries;
  if (first && !others.length) return <FlowEntryCard entry={first} alone={alone} />;
  const Icon = groupIcons[group];
  return (
    <EntryCard
      data-testid={`MainMenuGroupType.${group}`}
      color={groupColors[group]}
      icon={<Icon />}
      title={byKey(`MainMenuGroupType.${group}`)}
      onClick={() => open('flowGroup', { group, entries })}
    />
  );
}

function FlowEntryCard({ entry, alone }: { entry: FlowEntry; alone: boolean }) {
  const settings = useUser()?.mobileSettings;
  const { group, to, link } = entry;
  const [target, ...otherTargets] = to;
  const Icon = groupIcons[group];
  const choosesTarget = otherTargets.length > 0 && link?.useLinkSettings && !link.groupAllCreatingDocumentTypesAtThisPoint;
  return (
    <EntryCard
      color={groupColors[group]}
      icon={<Icon />}
      title={target && !otherTargets.length ? documentTypeTitle(target, settings) : byKey(`MainMenuGroupType.${group}`)}
      from={startOf(entry, settings)}
      forNew={isOnItsOwn(entry)}
      onClick={leadsToNew(entry) ? () => openEntry(entry) : undefined}
      roomy={alone || choosesTarget}
      features={[...featuresOfEntry(entry)].map(([feature, types]) =>
        featureButton({ feature, types, using: link?.functionality }, () => openFeature(feature, types, entry)),
      )}
      links={to.map((type) => ({
        id: 'create',
        label: documentTypeTitle(type, settings),
        icon: <CopyIcon />,
        run: () => openTarget(entry, type),
        'data-testid': `main-menu-card-same-to-document-${type.type}`,
      }))}
    />
  );
}

/** The type that an entry begins with. Of several types only the codes have room. */
function startOf(entry: FlowEntry, settings: MobileSettings | null | undefined) {
  const [first, ...others] = entry.from;
  if (!first || isOnItsOwn(entry)) return;
  if (others.length) return { title: entry.from.map(({ type }) => type).join(', ') };
  return { title: documentTypeTitle(first, settings), color: colorOf(first) };
}
