import Badge from '@mui/material/Badge';
import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { activeSettings } from '../documents/documentTypes.ts';
import { draftBox } from '../documents/functionalities.ts';
import { incomeTitle } from '../income/openIncome.ts';
import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { countEntries, type DocumentContext } from '../storage/drafts/keyValues.ts';
import { useLiveCount } from '../storage/useLive.ts';
import type { Action } from '../ui/actions.tsx';
import { type Counted, waitingDocuments } from './counts.ts';
import css from './featureButton.module.css';
import { featureIcons } from './icons.ts';
import type { Feature } from './kinds.ts';

interface FeatureIconProps {
  feature: Feature;
  /** Among several the user chooses first, so no number stands for all of them. */
  types: DocumentType[];
  using?: DocumentTypePair['functionality'];
}

/** A card's button for what can be done with these documents. */
export const featureButton = (shown: FeatureIconProps, run: () => unknown): Action => ({
  id: shown.feature === 'DailyIncome' ? incomeTitle(activeSettings(shown.types)) : `MainMenuItemFeature.${shown.feature}`,
  icon: <FeatureIcon {...shown} />,
  run,
  'data-testid': `main-menu-card-feature-MainMenuItemFeature.${shown.feature}`,
});

/** The icon of such a button, with how much waits there. */
function FeatureIcon({ feature, types: [type, ...others], using }: FeatureIconProps) {
  const Icon = featureIcons[feature];
  if (!type || others.length) return <Icon />;
  const box = feature === 'UnfinishedDocuments' && draftBox(type.functionality, using);
  if (box) {
    return (
      <Drafts box={box} userDocId={type.id}>
        <Icon />
      </Drafts>
    );
  }
  return (
    <Waiting counted={waitingDocuments(feature, type)}>
      <Icon />
    </Waiting>
  );
}

/** Drafts to go on with; below, those in the bin. */
function Drafts({ box: context, userDocId, children }: { box: DocumentContext; userDocId: number; children: ReactNode }) {
  const open = useLiveCount((db) => countEntries(db, { context, userDocId, inBin: false }));
  const inBin = useLiveCount((db) => countEntries(db, { context, userDocId, inBin: true }));
  return (
    <Badge className={css.bin} badgeContent={inBin} anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}>
      <Badge className={css.waiting} badgeContent={open}>
        {children}
      </Badge>
    </Badge>
  );
}

/** A number that the server knows; without an answer there is none. */
export function Waiting({ counted, children }: { counted: Counted | undefined; children: ReactNode }) {
  return counted ? <Asked counted={counted}>{children}</Asked> : children;
}

function Asked({ counted, children }: { counted: Counted; children: ReactNode }) {
  const { data, isSuccess } = useQuery(counted);
  return (
    <Badge className={css.waiting} badgeContent={isSuccess ? data : undefined}>
      {children}
    </Badge>
  );
}
