import { lazy, Suspense } from 'react';
import { HeaderText } from '../../ui/rows/textBlocks.tsx';
import { gallerySections } from './sections.ts';

const shown = gallerySections.map(({ title, load }) => ({ title, Section: lazy(load) }));

/** Every element that screens are made of, in its states, so that a person can look at them. */
export function Gallery({ theme }: { theme: 'light' | 'dark' }) {
  return (
    <div data-theme={theme} style={{ padding: 8 }}>
      {shown.map(({ title, Section }) => (
        <section key={title}>
          <HeaderText text={title} />
          <Suspense>
            <Section />
          </Suspense>
        </section>
      ))}
    </div>
  );
}
