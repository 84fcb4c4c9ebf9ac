import croatian from 'virtual:texts/hr';
import type { TextKey } from '../../text/texts.ts';

/** Papers are made for customers and for the tax office: they are in Croatian, whatever the user's language is. */
export const onPaper = (key: TextKey): string => croatian[key] ?? key;
