import CopyIcon from '@mui/icons-material/ContentCopy';
import { documentTypeTitle } from '../../documents/documentTypes.ts';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { unlinkedDocuments } from '../counts.ts';
import { goTo, toFeature } from '../destinations.ts';
import { EntryCard } from '../EntryCard.tsx';
import { featureButton, Waiting } from '../featureButton.tsx';
import { groupIcons } from '../icons.ts';
import { colorOf, groupColors } from '../kinds.ts';
import { choicesOf, type MenuItem } from './groups.ts';
import { itemTitle, sourceTitle, toItem, toSources } from './items.ts';

interface ItemCardProps {
  item: MenuItem;
  /** There is no other card in the whole menu. */
  alone?: boolean;
}

export function ItemCard({ item, alone }: ItemCardProps) {
  const settings = useUser()?.mobileSettings;
  const { group, type, features, sources } = item;
  const choices = type.groupAllDocumentTypesAtThisPoint ? [] : choicesOf(item);
  const destination = toItem(item);
  const only = choices.length || sources.length > 1 ? undefined : sources[0];

  const askForSource = () => showInfo(byKey('pick_document_type_on_the_right_for_a_new_document', type.acName?.trim()));
  const goOn = destination ? () => goTo(destination) : choices.length > 0 ? askForSource : undefined;

  return (
    <EntryCard
      data-testid={`document-type-button-${type.type}`}
      color={groupColors[group]}
      icon={<Waiting counted={only && unlinkedDocuments(only.pair)}>{iconOf(item)}</Waiting>}
      title={itemTitle(type, settings)}
      from={only && { title: documentTypeTitle(only.type, settings), color: colorOf(only.type) }}
      forNew={destination?.page === 'newDocument'}
      onClick={goOn}
      roomy={alone || choices.length > 0}
      features={features.map((feature) =>
        featureButton({ feature, types: [type], using: sources[0]?.pair.functionality }, () =>
          goTo(toFeature(feature, [type], sources[0])),
        ),
      )}
      links={choices.map((source) => ({
        id: 'create',
        label: sourceTitle(source),
        icon: (
          <Waiting counted={unlinkedDocuments(source.pair)}>
            <CopyIcon />
          </Waiting>
        ),
        run: () => goTo(toSources(item, [source])),
        'data-testid': `main-menu-card-same-to-document-${source.type.type}`,
      }))}
    />
  );
}

function iconOf({ group, type, sources: [source] }: MenuItem) {
  const Icon = source?.pair.functionality === 'COPY' && !type.create ? CopyIcon : groupIcons[group];
  return <Icon />;
}
