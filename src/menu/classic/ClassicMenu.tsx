import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import Badge from '@mui/material/Badge';
import { refreshVeiled } from '../../app/refresh.ts';
import { documentTypeTitle } from '../../documents/documentTypes.ts';
import type { User } from '../../session/user.ts';
import { countUnsavedDocuments } from '../../storage/drafts/waitingDocuments.ts';
import { useLiveCount } from '../../storage/useLive.ts';
import { byKey } from '../../text/texts.ts';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { colors } from '../../ui/theme.ts';
import { goTo } from '../destinations.ts';
import { MenuGrid } from '../MenuGrid.tsx';
import css from './ClassicMenu.module.css';
import analysis from './pictures/analysis.svg';
import archive from './pictures/archive.svg';
import boat from './pictures/boat-in-works.svg';
import cashRegister from './pictures/cash-register.svg';
import list from './pictures/document-list.svg';
import newDocument from './pictures/new-document.svg';
import noPermissions from './pictures/no-permissions.svg';
import warehouse from './pictures/warehouse.svg';
import { classicTiles, type Tile, type TilePicture } from './tiles.ts';

/** The menu of those who think in kinds of work; the document type comes after. */
export function ClassicMenu({ user }: { user: User }) {
  const unsaved = useLiveCount(countUnsavedDocuments);
  const tiles = classicTiles(user);
  if (!tiles.length) {
    const problem = user.documentTypes ? 'document_types_not_set' : 'error_click_to_retry';
    return (
      <MenuGrid>{[<PictureTile key={problem} title={byKey(problem)} picture={pictures.noPermissions} onClick={refreshVeiled} />]}</MenuGrid>
    );
  }
  return (
    <MenuGrid>
      {tiles.map((tile) => (
        <PictureTile
          key={tile.title}
          data-testid={tile.title === 'analysis' ? 'standalone-analysis-main-menu-card' : undefined}
          title={byKey(tile.title)}
          subtitle={tile.subtitle}
          picture={pictures[tile.picture]}
          count={tile.title === 'open_documents' ? unsaved : undefined}
          onClick={() => openTile(tile)}
        />
      ))}
    </MenuGrid>
  );
}

async function openTile({ title, to }: Tile) {
  const destination = Array.isArray(to) ? await pick(title, to) : to;
  if (destination) await goTo(destination);
}

async function pick(title: Tile['title'], choices: Extract<Tile['to'], unknown[]>) {
  const isWarehouse = title === 'warehouse_overview';
  const picked = await showOptionPicker(
    byKey(isWarehouse ? 'select_warehouse' : 'select_document_type'),
    choices,
    ({ type }) => (isWarehouse ? type.warehouseName : documentTypeTitle(type, { useDocumentTypeCodesInTitles: false })),
    { mapToSubtitle: ({ type }) => (isWarehouse ? documentTypeTitle(type, undefined) : type.type) },
  );
  return picked?.to;
}

interface PictureTileProps {
  title: string;
  subtitle?: string;
  picture: { address: string; color: string };
  count?: number;
  onClick: () => unknown;
  'data-testid'?: string;
}

const pictures: Record<TilePicture, { address: string; color: string }> = {
  boat: { address: boat, color: colors.slateGreen },
  list: { address: list, color: colors.blue },
  newDocument: { address: newDocument, color: colors.primaryColor },
  archive: { address: archive, color: colors.deepOrange },
  warehouse: { address: warehouse, color: colors.deepGreen },
  analysis: { address: analysis, color: colors.deepRed },
  cashRegister: { address: cashRegister, color: colors.slateGreen },
  noPermissions: { address: noPermissions, color: colors.darkGray },
};

const PictureTile = ({ title, subtitle, picture: { address, color }, count, ...button }: PictureTileProps) => (
  <button type="button" className={css.tile} style={{ backgroundColor: color, backgroundImage: `url("${address}")` }} {...button}>
    <span className={css.words}>
      <strong>{title}</strong>
      <span>{subtitle}</span>
    </span>
    <Badge className={css.count} badgeContent={count}>
      <ChevronRightIcon />
    </Badge>
  </button>
);
