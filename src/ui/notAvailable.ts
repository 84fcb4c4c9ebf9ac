import { byKey } from '../text/texts.ts';
import { showInfo } from './dialogs/messages.tsx';

/** Says that the app doesn't have this place yet. */
export const showNotAvailable = () => showInfo(byKey('not_available_yet'));
