import { type ReactNode, useRef, useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { MasterDetail, type MasterDetailController } from '../../ui/frames/MasterDetail.tsx';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { createFrom } from '../editor/opening/createFrom.ts';
import { creation } from './actions.ts';
import { CheckedDocuments } from './CheckedDocuments.tsx';
import { DocumentCard } from './DocumentCard.tsx';
import { CreateButton, DocumentDetail } from './DocumentDetail.tsx';
import type { DocumentKind, ListedDocument } from './kind.ts';
import { type ListInput, takesSeveral, typeOf } from './listing.ts';
import { PrintAllButton } from './PrintAllButton.tsx';
import { listSubtitle, listTitle } from './titles.ts';
import { useDocuments } from './useDocuments.ts';
import { useWarnings } from './useWarnings.ts';

interface DocumentListProps<Row extends ListedDocument, Values extends object, Variables, Field extends string> extends ListInput {
  /** All that is special to these documents; `kind.ts` says how one is described. */
  kind: DocumentKind<Row, Values, Variables, Field>;
  title?: string;
  subtitle?: string;
  close: (acKey?: string) => void;
}

/**
 * The documents of some types, with the chosen one beside them or in their place. The user works with them, makes new ones of them, or only
 * chooses one.
 */
export function DocumentList<Row extends ListedDocument, Values extends object, Variables, Field extends string>(
  props: DocumentListProps<Row, Values, Variables, Field>,
) {
  const { kind, title, subtitle, close, ...input } = props;
  const { list, filters, order, rows } = useDocuments(kind, input);
  const [checked, setChecked] = useState<readonly Row[]>([]);
  /** The chosen document, as it is after a change. */
  const [renewed, setRenewed] = useState<Row>();
  const search = useRef<SearchListController<Row>>(null);
  const pane = useRef<MasterDetailController<Row>>(null);
  const { to } = list;
  const hasSeveral = takesSeveral(list);
  const makesAtOnce = list.settings.skipConfirmationOnShortcuts;
  const warnings = useWarnings(
    checked.flatMap(({ acKey }) => acKey ?? []),
    to,
  );

  const refresh = async (chosen?: Row) => {
    const fresh = await search.current?.refetch();
    setRenewed(fresh?.find(({ acKey }) => acKey === chosen?.acKey));
  };

  const check = (document: Row) => {
    const others = checked.filter(({ acKey }) => acKey !== document.acKey);
    const next = others.length < checked.length ? others : [...checked, document];
    setChecked(next);
    if (kind.together) filters.change(kind.together(next.length ? document : undefined, list));
  };

  const create = async (documents: readonly Row[]) => {
    const [first, second] = documents;
    const from = first && !second ? typeOf(first, list) : list.types[0];
    if (!from || !(await createFrom(creation(list, { from, acKeys: documents.flatMap(({ acKey }) => acKey ?? []) })))) return;
    setChecked([]);
    pane.current?.goToMaster();
    await refresh();
  };

  const card = (document: Row, isChosen: boolean, onClick: () => unknown) => {
    const isChecked = checked.some(({ acKey }) => acKey === document.acKey);
    return (
      <DocumentCard
        key={document.acKey}
        acKey={document.acKey}
        card={kind.card(document, list)}
        selected={isChosen || isChecked}
        checked={hasSeveral ? isChecked : undefined}
        warnings={warnings.get(document.acKey)}
        onClick={onClick}
      />
    );
  };

  const master = (choose: (document: Row) => unknown, chosen?: Row, bottom?: ReactNode) => (
    <SearchPage
      ref={search}
      data-testid="document-list"
      title={title ?? listTitle(list)}
      subtitle={subtitle ?? listSubtitle(list)}
      hint={byKey('search')}
      rows={rows}
      filters={filters}
      order={order}
      actions={<PrintAllButton kind={kind} list={list} rows={rows} shown={search} />}
      bottom={bottom}
    >
      {(document) => card(document, document.acKey === chosen?.acKey, () => choose(document))}
    </SearchPage>
  );

  if (list.picksKeyFor) return master(({ acKey }) => close(acKey ?? undefined));

  if (to && hasSeveral) {
    const goOn = (showAll: (document: Row) => void) => {
      const [first, second] = checked;
      if (first && second && !makesAtOnce) showAll(first);
      else void create(checked);
    };
    return (
      <MasterDetail<Row>
        side="wide"
        ref={pane}
        master={(choose, _, isTablet) =>
          master(
            check,
            undefined,
            !isTablet && <BigMaterialButton text={byKey('continue')} onClick={checked.length ? () => goOn(choose) : undefined} />,
          )
        }
        detail={() => (
          <CheckedDocuments bottom={<CreateButton to={to} list={list} onClick={checked.length ? () => create(checked) : undefined} />}>
            {checked.map((document) => card(document, true, () => check(document)))}
          </CheckedDocuments>
        )}
      />
    );
  }

  if (to && makesAtOnce) return master((document) => create([document]));
  return (
    <MasterDetail<Row>
      side="wide"
      ref={pane}
      master={(choose, chosen) => master(choose, chosen)}
      detail={(chosen) => (
        <DocumentDetail
          kind={kind}
          list={list}
          document={renewed && renewed.acKey === chosen?.acKey ? renewed : chosen}
          onChange={() => refresh(chosen)}
        />
      )}
    />
  );
}
