import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { Rows } from '../../server/rows.ts';
import type { Codebook } from '../../storage/erp/codebookEvents.ts';
import { memory } from '../../storage/small/memory.ts';
import { SearchField, type SearchFieldController } from '../fields/SearchField.tsx';
import { slug } from '../slug.ts';
import type { ChosenFilters } from './filters.ts';
import { PagedList, type PagedListController } from './PagedList.tsx';
import css from './SearchList.module.css';

export interface SearchListController<Row> extends SearchFieldController, PagedListController<Row> {
  /** The text for which the list was searched. */
  searched: () => string;
}

export interface SearchListProps<Row> {
  rows: Rows<Row>;
  /** Draws a row; `search` is what was searched for. */
  children: (row: Row, index: number, search: string) => ReactNode;
  /** When it changes on the server by the user's own doing, the list asks again. */
  codebook?: Codebook;
  /** The filters that narrow the list beside the search: a user who finds nothing reads them, and can clear them. */
  filters?: ChosenFilters;
  /** Square tiles in place of rows. */
  tiles?: boolean;
  /** Stands in the empty search field. */
  hint: string;
  /** The search field's test id. */
  fieldTestId?: string;
  autoFocus?: boolean;
  /** Begins with what was last searched for here; "selected", so that typing replaces it. */
  restoresSearch?: boolean | 'selected';
  /** Hears when the user empties the search. */
  onClear?: () => unknown;
  /** Above the search field. */
  header?: ReactNode;
  /** Below the search field: what the list is limited to. */
  info?: string;
  ref?: Ref<SearchListController<Row>>;
}

/** A search field and what it finds. `memoryKey` tells whose last search it was. */
export function SearchList<Row>({ memoryKey, ref, header, info, children, ...props }: SearchListProps<Row> & { memoryKey: string }) {
  const { hint, fieldTestId = 'picker-search-field', autoFocus, restoresSearch, onClear, ...list } = props;
  const key = slug(memoryKey);
  const [start] = useState(() => (restoresSearch && (memory.get(key) as string | undefined)) || '');
  const [typed, setTyped] = useState(start);
  // Phones' keyboards add a blank behind a word that was chosen.
  const search = typed.trimEnd();
  const field = useRef<SearchFieldController>(null);
  const rows = useRef<PagedListController<Row>>(null);
  useImperativeHandle(ref, () => ({
    search: (text) => field.current?.search(text),
    refetch: async () => rows.current?.refetch(),
    shown: () => rows.current?.shown() ?? [],
    searched: () => search,
  }));
  return (
    <>
      {header}
      <div className={css.search}>
        <SearchField
          ref={field}
          data-testid={fieldTestId}
          hint={hint}
          value={start}
          selectValue={restoresSearch === 'selected' && start !== ''}
          autoFocus={autoFocus}
          onChange={(text) => {
            setTyped(text);
            memory.set(key, text);
          }}
          onSubmit={setTyped}
          onClear={onClear}
        />
        {info && <p>{info}</p>}
      </div>
      <PagedList {...list} ref={rows} search={search}>
        {children}
      </PagedList>
    </>
  );
}
