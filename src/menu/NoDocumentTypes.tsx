import { refreshVeiled } from '../app/refresh.ts';
import { byKey } from '../text/texts.ts';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';

/** Stands in place of a menu without a single card. */
export const NoDocumentTypes = () => <ErrorBox text={byKey('document_types_not_set')} onRetry={refreshVeiled} />;
