import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { conclude } from './conclude.ts';
import type { OpenDocument } from './openDocument.ts';

export function HeaderTab({ document, close }: { document: OpenDocument; close: () => void }) {
  return (
    <BigMaterialButton text={byKey('finalize_genitive')} data-testid="save-document-button" onClick={() => conclude(document, close)} />
  );
}
