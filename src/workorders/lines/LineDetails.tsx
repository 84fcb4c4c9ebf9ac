/*
 * Draws the filled details of a work order line as rows of label and trimmed text.
 */
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import type { Details } from './lineKinds.ts';

/**
 * The label is also each row's key, so filled details need different labels.
 */
export const filled = (details: Details) => details.filter(([, text]) => truthy(text));

/** Everything that a line says, to be read. */
export const LineDetails = ({ details, copyable }: { details: Details; copyable?: boolean }) =>
  filled(details).map(([label, text]) => (
    <SpacedHorizontalText key={label} label={byKey(label)} value={text?.trim()} copyable={copyable} />
  ));
