import FullIcon from '@mui/icons-material/Circle';
import EmptyIcon from '@mui/icons-material/CircleOutlined';
import PartlyIcon from '@mui/icons-material/Contrast';
import TooMuchIcon from '@mui/icons-material/KeyboardDoubleArrowUp';
import WarningIcon from '@mui/icons-material/WarningAmber';
import type { StoreApi } from 'zustand';
import { formatNumber } from '../../../text/format.ts';
import { byKey } from '../../../text/texts.ts';
import { expectation } from './expectation.ts';
import css from './LinePage.module.css';
import { type LineForm, useLine } from './lineForm.ts';
import type { DocumentLineInput } from './linePage.ts';

interface ExpectationProps {
  form: StoreApi<LineForm>;
  document: DocumentLineInput['document'];
  /** Counts packages of this size. */
  size?: number;
}

const icons = { none: EmptyIcon, partly: PartlyIcon, full: FullIcon, tooMuch: TooMuchIcon, unexpected: WarningIcon };
const colors = { none: 'error', partly: 'warning', full: 'success', tooMuch: 'error', unexpected: 'warning' } as const;

/** How much of the article the source documents expect, and how much of it the document has. */
export function Expectation({ form, document: { type, now }, size = 1 }: ExpectationProps) {
  const draft = now();
  const line = useLine(form);
  const { expected, entered, left } = expectation(draft, line);
  if (!type.transferLeftOverQuantityAfterShadowCopyIntoQuantityField || (!expected && !entered)) return null;
  const state = !expected ? 'unexpected' : !entered ? 'none' : left > 0 ? 'partly' : left < 0 ? 'tooMuch' : 'full';
  const Icon = icons[state];
  const [had, wanted] = [entered, expected].map((quantity) => formatNumber(quantity / size));
  return (
    <span className={css.left}>
      <Icon color={colors[state]} fontSize="inherit" />
      {expected ? byKey('already_entered_quantity_to_shadow_x/y', had, wanted) : byKey('already_entered_quantity_x', had)}
    </span>
  );
}
