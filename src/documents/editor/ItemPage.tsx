import type { PageTable } from '../../app/pages.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';

export default function ItemPage({ item, close }: PageTable['documentItem']) {
  return (
    <PageFrame title={item.article?.acName ?? ''}>
      <BigMaterialButton text={byKey('items')} data-testid="save-item-button" onClick={() => close({ item, next: 'close' })} />
    </PageFrame>
  );
}
