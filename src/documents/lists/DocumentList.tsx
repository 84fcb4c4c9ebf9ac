import PrintIcon from '@mui/icons-material/PrintOutlined';
import IconButton from '@mui/material/IconButton';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { MasterDetail, type MasterDetailController } from '../../ui/frames/MasterDetail.tsx';
import { useFilters } from '../../ui/lists/filters.ts';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { useSorting } from '../../ui/lists/sorting.ts';
import { createFrom } from '../editor/createFrom.ts';
import { creation } from './actions.ts';
import { CheckedDocuments } from './CheckedDocuments.tsx';
import { DocumentCard } from './DocumentCard.tsx';
import { CreateButton, DocumentDetail } from './DocumentDetail.tsx';
import { startingWith } from './filters.ts';
import type { DocumentKind, ListedDocument } from './kind.ts';
import { type ListInput, listing, takesSeveral, typeOf } from './listing.ts';
import { printAll, printersOf } from './printAll.ts';
import { listSubtitle, listTitle } from './titles.ts';

interface DocumentListProps<Row extends ListedDocument, Values extends object, Variables, Field extends string> extends ListInput {
  /** All that is special to these documents; `kind.ts` says how one is described. */
  kind: DocumentKind<Row, Values, Variables, Field>;
  title?: string;
  subtitle?: string;
  close: (acKey?: string) => void;
}

/** The documents of some types, with the chosen one beside them or in their place. The user works with them, makes others of them, or only chooses one. */
export function DocumentList<Row extends ListedDocument, Values extends object, Variables, Field extends string>({
  kind,
  title,
  subtitle,
  close,
  ...input
}: DocumentListProps<Row, Values, Variables, Field>) {
  const [opened] = useState(() => listing(input, currentUser(), new Date()));
  const filters = useFilters(startingWith(kind.filters(opened), input.picksKeyFor));
  const order = useSorting<Field>(kind.sortFields, kind.order(opened));
  const list = { ...opened, modifierChar: kind.modifierChar?.(filters.values) };
  const [checked, setChecked] = useState<readonly Row[]>([]);
  /** The opened document, as it is after a change. */
  const [renewed, setRenewed] = useState<Row>();
  const search = useRef<SearchListController<Row>>(null);
  const pane = useRef<MasterDetailController<Row>>(null);

  const rows = kind.rows({ ...kind.limits(list), ...filters.variables, ...order.variables });
  const refetch = async (opened?: Row) => {
    const fresh = await search.current?.refetch();
    setRenewed(fresh?.find(({ acKey }) => acKey === opened?.acKey));
  };
  const { to } = list;
  const hasSeveral = takesSeveral(list);

  const askFirst = useEffectEvent(async () => {
    if (!to || list.picksKeyFor) return;
    for (const name of kind.askedFirst?.(list) ?? []) await filters.rows.find((filter) => filter.name === name)?.choose?.();
  });
  useEffect(() => void askFirst(), []);

  const check = (document: Row) => {
    const others = checked.filter(({ acKey }) => acKey !== document.acKey);
    const next = others.length < checked.length ? others : [...checked, document];
    setChecked(next);
    if (kind.together) filters.change(kind.together(next.length ? document : undefined, list));
  };

  const create = async (documents: readonly Row[]) => {
    const [first] = documents;
    const from = documents.length === 1 && first ? typeOf(first, list) : list.types[0];
    if (!from) return;
    setChecked([]);
    await createFrom(creation(list, { from, acKeys: documents.flatMap(({ acKey }) => acKey ?? []) }));
    pane.current?.goToMaster();
    await refetch();
  };

  const card = (document: Row, isSelected: boolean, onClick: () => unknown) => {
    const isChecked = checked.some(({ acKey }) => acKey === document.acKey);
    return (
      <DocumentCard
        key={document.acKey}
        acKey={document.acKey}
        card={kind.card(document, list)}
        selected={isSelected || isChecked}
        checked={hasSeveral ? isChecked : undefined}
        onClick={onClick}
      />
    );
  };

  const master = (choose: (document: Row) => unknown, selected?: Row, isTablet?: boolean) => (
    <SearchPage
      ref={search}
      data-testid="document-list"
      title={title ?? listTitle(list)}
      subtitle={subtitle ?? listSubtitle(list)}
      hint={byKey('search')}
      rows={rows}
      filters={filters}
      order={order}
      actions={
        kind.printAllButton &&
        !list.picksKeyFor &&
        printersOf(list).length > 0 && (
          <IconButton
            color="inherit"
            aria-label={byKey('print_all')}
            title={byKey('print_all')}
            data-testid={kind.printAllButton}
            onClick={() =>
              printAll({ list, rows, fetch: kind.fetch, search: search.current?.searched() ?? '', isOpen: () => !!search.current })
            }
          >
            <PrintIcon />
          </IconButton>
        )
      }
      bottom={
        hasSeveral &&
        !isTablet && (
          <BigMaterialButton
            text={byKey('continue')}
            onClick={checked[0] && (() => (needsOverview ? choose(checked[0] as Row) : create(checked)))}
          />
        )
      }
    >
      {(document) => card(document, !hasSeveral && document.acKey === selected?.acKey, () => (hasSeveral ? check : choose)(document))}
    </SearchPage>
  );

  const needsOverview = checked.length > 1 && !list.settings.skipConfirmationOnShortcuts;
  if (list.picksKeyFor) return master(({ acKey }) => close(acKey ?? undefined));
  if (to && list.settings.skipConfirmationOnShortcuts && !hasSeveral) return master((document) => create([document]));
  return (
    <MasterDetail
      ref={pane}
      master={master}
      detail={(selected) =>
        to && hasSeveral ? (
          <CheckedDocuments bottom={<CreateButton to={to} onClick={checked.length ? () => create(checked) : undefined} />}>
            {checked.map((document) => card(document, true, () => check(document)))}
          </CheckedDocuments>
        ) : (
          <DocumentDetail
            kind={kind}
            list={list}
            document={renewed && renewed.acKey === selected?.acKey ? renewed : selected}
            onChange={() => refetch(selected)}
          />
        )
      }
    />
  );
}
