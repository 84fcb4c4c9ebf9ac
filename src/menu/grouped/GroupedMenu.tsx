import type { User } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { open } from '../../ui/navigation.tsx';
import { goTo } from '../destinations.ts';
import { EntryCard } from '../EntryCard.tsx';
import { groupIcons } from '../icons.ts';
import { groupColors } from '../kinds.ts';
import { MenuGrid } from '../MenuGrid.tsx';
import { NoDocumentTypes } from '../NoDocumentTypes.tsx';
import { type MenuGroup, type MenuItem, menuGroups } from './groups.ts';
import { ItemCard } from './ItemCard.tsx';

/** One card for each group of documents. */
export function GroupedMenu({ user }: { user: User }) {
  const groups = menuGroups(user);
  const [first, ...others] = groups;
  if (!first) return <NoDocumentTypes />;
  if (!others.length && first.items.length > 1) return <GroupItems items={first.items} />;
  const isAlone = groups.filter(({ items }) => items.length > 0).length === 1;
  return (
    <MenuGrid useWiderColumns>
      {groups.map((group) => (
        <GroupCard key={group.group} group={group} alone={isAlone} />
      ))}
    </MenuGrid>
  );
}

export const GroupItems = ({ items }: { items: MenuItem[] }) => (
  <MenuGrid useWiderColumns>
    {items.map((item) => (
      <ItemCard key={`${item.type.id} ${item.sources[0]?.pair.id}`} item={item} />
    ))}
  </MenuGrid>
);

/** A group with its entries. A single entry needs no card around it. */
function GroupCard({ group: { group, items }, alone }: { group: MenuGroup; alone: boolean }) {
  const [first, ...others] = items;
  if (first && !others.length) return <ItemCard item={first} alone={alone} />;
  const Icon = groupIcons[group];
  return (
    <EntryCard
      data-testid={first && `document-group-button-${camelCase(first.sources[0]?.pair.functionality ?? first.type.functionality)}`}
      color={groupColors[group]}
      icon={<Icon />}
      title={byKey(`MainMenuGroupType.${group}`)}
      onClick={() => (first ? open('menuGroup', { group, items }) : goTo({ page: 'analysis', input: { isStandalone: false } }))}
    />
  );
}

const camelCase = (name: string) => name.toLowerCase().replace(/_(.)/g, (_, letter: string) => letter.toUpperCase());
