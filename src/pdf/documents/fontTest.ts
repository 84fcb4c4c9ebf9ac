import type { User } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import type { A4Paper } from '../a4.ts';
import { onLetterhead } from '../frame.ts';

/** Each face of the letters, in the user's language. */
export const fontTestPdf = (user: User | undefined): A4Paper =>
  onLetterhead({ user }, [
    byKey('basic_font'),
    { text: byKey('font_which_is_bold'), bold: true },
    { text: byKey('font_which_is_italic'), italics: true },
    { text: byKey('font_which_is_bold_and_italic'), bold: true, italics: true },
  ]);
