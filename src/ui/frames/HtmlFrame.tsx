import { type ComponentProps, useMemo } from 'react';

interface HtmlFrameProps extends Omit<ComponentProps<'iframe'>, 'sandbox' | 'src' | 'srcDoc'> {
  html: string;
}

/**
 * A page that somebody else has written, such as a mail. It may hold anything: it runs no scripts, its links do nothing, and it reaches neither the app
 * nor any server, whose owner would learn who reads it.
 */
export function HtmlFrame({ html, ...look }: HtmlFrameProps) {
  const page = useMemo(() => sealed(html), [html]);
  return <iframe {...look} sandbox="" srcDoc={page} />;
}

/** Pictures and styles that the page brings along. */
const policy = "default-src 'none'; img-src data:; font-src data:; style-src 'unsafe-inline'";

/** They fetch, connect or lead elsewhere, some of them whatever the policy says. A template may hide any of the others. */
const leadingOut = ['link', 'base', 'meta', 'template', 'iframe', 'frame', 'object', 'embed'];

/** The frame reads the page anew, and may find an element where a style or a comment had only its letters. */
const hiddenLeadingOut = new RegExp(`<(?=(${leadingOut.join('|')})\\b)`, 'gi');

/** The same page, which leads nowhere: the frame may load no other address, and would stay empty. */
function sealed(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html');
  for (const element of page.querySelectorAll(leadingOut.join())) element.remove();
  for (const link of page.querySelectorAll('a, area')) for (const name of ['href', 'xlink:href']) link.removeAttribute(name);
  const type = page.compatMode === 'CSS1Compat' ? '<!doctype html>' : '';
  const rest = page.documentElement.outerHTML.replace(hiddenLeadingOut, '&lt;');
  return `${type}<meta http-equiv="Content-Security-Policy" content="${policy}">${rest}`;
}
