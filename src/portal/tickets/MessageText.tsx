import BrokenImageIcon from '@mui/icons-material/BrokenImageOutlined';
import DOMPurify from 'dompurify';
import { createElement, type MouseEvent, type ReactNode, useMemo } from 'react';
import { openLink, openOutside } from '../../device/browser.ts';
import { dprint } from '../../reports/log.ts';
import { useServer } from '../../server/environment.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { usePicture } from '../../ui/frames/pictures.tsx';
import { open } from '../../ui/navigation.tsx';
import css from './messages.module.css';
import { fileHeaders, pictureAddress } from './receivedFiles.ts';

const tags =
  'a b blockquote br caption code dd div dl dt em h1 h2 h3 h4 h5 h6 hr i img li ol p pre s small span strong sub sup table tbody td tfoot th thead tr u ul';

const allowed = { ALLOWED_TAGS: tags.split(' '), ALLOWED_ATTR: ['href', 'src', 'alt', 'colspan', 'rowspan'] };

/** A message as it was written in an e-mail, reduced to text, lists, tables, links and pictures. */
export function MessageText({ html, text }: { html: string | null | undefined; text: string | null | undefined }) {
  const shown = useMemo(
    () => (html?.trim() ? drawn(DOMPurify.sanitize(html, { ...allowed, RETURN_DOM_FRAGMENT: true })) : undefined),
    [html],
  );
  return shown ? <div className={css.html}>{shown}</div> : <p className={css.plain}>{text}</p>;
}

const drawn = (parent: Node | null): ReactNode[] => [...(parent?.childNodes ?? [])].map((node, index) => drawnNode(node, index));

function drawnNode(node: Node, key: number): ReactNode {
  if (!(node instanceof Element)) return node.textContent;
  const attribute = (name: string) => node.getAttribute(name) ?? undefined;
  const tag = node.localName;
  if (tag === 'img') return <MessagePicture key={key} source={attribute('src')} title={attribute('alt')} />;
  if (tag === 'br' || tag === 'hr') return createElement(tag, { key });
  const children = drawn(node);
  if (tag === 'a') {
    return (
      <a key={key} href={attribute('href')} onClick={(event) => follow(event, attribute('href'))}>
        {children}
      </a>
    );
  }
  return createElement(tag, { key, colSpan: attribute('colspan'), rowSpan: attribute('rowspan') }, ...children);
}

/** Links lead to other apps; what else they might start doesn't happen. */
async function follow(event: MouseEvent, link: string | undefined) {
  event.preventDefault();
  const address = link?.trim() ?? '';
  if (!/^(https?|mailto):/i.test(address)) return;
  if (/^mailto:/i.test(address)) return openLink(address);
  if (openOutside(address)) return;
  dprint('Failed opening portal link');
  await showError(byKey('portal_link_open_failed'));
}

/** Only pictures that lie with the ticket are loaded: any other would tell its sender who reads. */
function MessagePicture({ source, title }: { source: string | undefined; title: string | undefined }) {
  const basePath = useServer((state) => state.basePath);
  const url = pictureAddress(basePath, source);
  return url ? <LoadedPicture url={url} title={title} /> : null;
}

function LoadedPicture({ url, title }: { url: string; title: string | undefined }) {
  const picture = useMemo(() => ({ url, headers: fileHeaders() }), [url]);
  const { address, failed } = usePicture(picture);
  if (failed) return <BrokenImageIcon titleAccess={byKey('picture_not_loaded')} />;
  if (!address) return null;
  return (
    <button
      type="button"
      className={css.picture}
      onClick={(event) => open('image', { picture, title, openedFrom: event.currentTarget.getBoundingClientRect() })}
    >
      <img src={address} alt={title ?? ''} />
    </button>
  );
}
