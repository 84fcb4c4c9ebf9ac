import { marked } from 'marked';
import { type MouseEvent, useEffect, useState } from 'react';
import { openOutside } from '../device/browser.ts';
import { byKey, useLanguage } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { markNewsSeen } from './news.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    news: PageProps;
  }
}

const texts = {
  hr: () => import('./news/hr.md?raw'),
  it: () => import('./news/it.md?raw'),
  en: () => import('./news/en.md?raw'),
};

export default function NewsPage() {
  const language = useLanguage((state) => state.language);
  const [html, setHtml] = useState('');
  useEffect(() => void texts[language]().then((text) => setHtml(marked.parse(text.default, { async: false }))), [language]);
  useEffect(() => markNewsSeen, []);
  return (
    <PageFrame title={byKey('news')} subtitle={byKey('your_version', __APP_VERSION__)}>
      {/* Our own texts, part of the app: their HTML is safe. */}
      <article style={{ padding: 8 }} onClickCapture={followLink} dangerouslySetInnerHTML={{ __html: html }} />
    </PageFrame>
  );
}

/** Only a link that shows its address opens it. */
function followLink(event: MouseEvent) {
  const link = (event.target as Element).closest('a');
  if (!link) return;
  event.preventDefault();
  const address = link.textContent;
  if (address.startsWith('http')) openOutside(address);
}
