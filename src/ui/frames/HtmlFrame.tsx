import { type ComponentProps, useMemo } from 'react';

interface HtmlFrameProps extends Omit<ComponentProps<'iframe'>, 'sandbox' | 'src' | 'srcDoc'> {
  html: string;
}

/** A page that somebody else has written. It may hold anything: it runs no scripts, its links do nothing, and it reaches nothing of the app. */
export function HtmlFrame({ html, ...look }: HtmlFrameProps) {
  const page = useMemo(() => withoutLinks(html), [html]);
  return <iframe {...look} sandbox="" srcDoc={page} />;
}

/** The same page, whose links lead nowhere: the frame may load no other address, and would stay empty. */
function withoutLinks(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html');
  for (const link of page.querySelectorAll('a, area')) for (const name of ['href', 'xlink:href']) link.removeAttribute(name);
  return `${page.compatMode === 'CSS1Compat' ? '<!doctype html>' : ''}${page.documentElement.outerHTML}`;
}
