import { byKey } from '../text/texts.ts';
import { showInfo } from './dialogs/messages.tsx';

/** Instead of a place that the app doesn't have yet. */
export const showNotAvailable = () => showInfo(byKey('not_available_yet'));
