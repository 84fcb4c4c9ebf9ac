import LinearProgress from '@mui/material/LinearProgress';
import type { ReactNode } from 'react';
import { type FileContent, useLoaded } from '../../files/fileContent.ts';
import { decodeText } from '../../text/decodeText.ts';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { HtmlFrame } from '../../ui/frames/HtmlFrame.tsx';
import { LongText } from '../../ui/longText/LongText.tsx';
import type { FindParts } from '../../ui/longText/parts.ts';
import css from './TextPreview.module.css';

export const TextPreview = ({ content, findParts }: { content: FileContent; findParts?: FindParts }) => (
  <WithText content={content}>{(text) => <LongText text={text} findParts={findParts} />}</WithText>
);

/** A web page as its author laid it out. */
export const HtmlPreview = ({ content }: { content: FileContent }) => (
  <WithText content={content}>{(text) => <HtmlFrame className={css.page} html={text} title={content.name} />}</WithText>
);

function WithText({ content, children }: { content: FileContent; children: (text: string) => ReactNode }) {
  const {
    data: text,
    isError,
    refetch,
  } = useLoaded(content, async () => {
    const file = await content.load();
    return decodeText(new Uint8Array(await file.arrayBuffer()), file.type);
  });
  if (isError) return <ErrorBox text={byKey('error_loading_file')} onRetry={refetch} />;
  return text === undefined ? <LinearProgress aria-label={byKey('loading')} /> : children(text);
}
