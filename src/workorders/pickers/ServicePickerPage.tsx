import Chip from '@mui/material/Chip';
import LinearProgress from '@mui/material/LinearProgress';
import { useState } from 'react';
import { failureText } from '../../server/failure.ts';
import type { WorkOrderServiceSearchQuery_tHeSetItem } from '../../server/types.generated.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { useColumns } from '../../ui/columns.ts';
import { SearchField } from '../../ui/fields/SearchField.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { CardGrid } from '../../ui/lists/CardGrid.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { WorkOrderServiceSearchQuery } from '../lookups.generated.ts';
import { CatalogueRow } from './CatalogueRow.tsx';
import css from './ServicePickerPage.module.css';

type Service = WorkOrderServiceSearchQuery_tHeSetItem;

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** `subject` is the customer whose prices hold, on that day. */
    servicePicker: PageProps<{ subject: string; date: string }, Service>;
  }
}

/** The user chooses a service. All that are found come at once, and are narrowed down by their classification. */
export default function ServicePickerPage({ subject, date, close }: PageTable['servicePicker']) {
  const [search, setSearch] = useState('');
  const [classification, setClassification] = useState<string>();
  const [subclassification, setSubclassification] = useState<string>();
  const { data, error, refetch } = useAnswer(WorkOrderServiceSearchQuery, { search: search.trimEnd(), subject, dateNow: date });
  const { ref: measure, columns } = useColumns<HTMLDivElement>();
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);

  const services = withoutNulls(data?.tHeSetItem);
  const inClass = services.filter(({ acClassif }) => classification === undefined || (acClassif ?? '') === classification);
  const shown = inClass.filter(({ acClassif2 }) => subclassification === undefined || (acClassif2 ?? '') === subclassification);
  const choose = (chosen: string) => {
    setClassification(chosen === classification ? undefined : chosen);
    setSubclassification(undefined);
  };
  return (
    <PageFrame wide title={byKey('service_picker_title')} data-testid="service-picker">
      <div className={css.search}>
        <SearchField hint={byKey('service_picker_search_hint')} autoFocus onChange={setSearch} onSubmit={setSearch} />
      </div>
      {!data && !error && <LinearProgress aria-label={byKey('loading')} />}
      {!data && error && <ErrorBox text={failureText(error)} onRetry={refetch} />}
      {data && !services.length && <ErrorBox text={byKey('no_data')} warning onRetry={refetch} />}
      {services.length > 0 && (
        <>
          <Choices values={services.map(({ acClassif }) => acClassif)} chosen={classification} onChoose={choose} />
          {classification !== undefined && inClass.length > 0 && (
            <Choices
              values={inClass.map(({ acClassif2 }) => acClassif2)}
              chosen={subclassification}
              onChoose={(chosen) => setSubclassification(chosen === subclassification ? undefined : chosen)}
            />
          )}
          {!shown.length && <ErrorBox text={nothingIn(classification, subclassification)} warning />}
        </>
      )}
      <div ref={setScroller} className={css.list}>
        <div ref={measure}>
          <CardGrid count={shown.length} columns={columns} scroller={scroller}>
            {(index) => shown[index] && <CatalogueRow article={shown[index]} onClick={close} />}
          </CardGrid>
        </div>
      </div>
    </PageFrame>
  );
}

interface ChoicesProps {
  values: readonly (string | null)[];
  chosen: string | undefined;
  /** Choosing it again takes the choice back. */
  onChoose: (value: string) => void;
}

function Choices({ values, chosen, onChoose }: ChoicesProps) {
  // One that the last search still had can be taken back.
  const different = [...new Set([...values.map((value) => value ?? ''), ...(chosen === undefined ? [] : [chosen])])];
  return (
    <div className={css.choices}>
      {different.map((value) => (
        <Chip
          key={value}
          label={value.trim() || `(${byKey('EMPTY')})`}
          color={value === chosen ? 'primary' : 'default'}
          aria-pressed={value === chosen}
          onClick={() => onChoose(value)}
          onDelete={value === chosen ? () => onChoose(value) : undefined}
        />
      ))}
    </div>
  );
}

const nothingIn = (classification: string | undefined, subclassification: string | undefined) =>
  concat(
    [
      `${byKey('no_results_for_classification')} '${classification}'`,
      subclassification !== undefined && `${byKey('genitive_and_classification')} '${subclassification}'`,
    ].map((text) => text || undefined),
  ) ?? '';
