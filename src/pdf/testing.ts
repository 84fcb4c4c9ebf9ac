import type { A4Paper, Cell, Content, Node } from './a4.ts';

/** The body of a paper as text: a line for each row of a table and for what stands side by side. */
export const paperText = ({ content }: Pick<A4Paper, 'content'>): string =>
  linesOf(content)
    .map((line) => line.replace(/[ |]+$/, ''))
    .join('\n');

function linesOf(content: Cell): string[] {
  if (!content) return [];
  if (typeof content === 'string') return content.split('\n');
  if (Array.isArray(content)) return (content as readonly Content[]).flatMap(linesOf);
  const node = content as Node;
  if ('text' in node)
    return linesOf(typeof node.text === 'string' ? node.text : node.text.map((run) => (typeof run === 'string' ? run : run.text)).join(''));
  if ('stack' in node) return node.stack.flatMap(linesOf);
  if ('table' in node) return node.table.body.map((row) => row.map((cell) => linesOf(cell).join('; ')).join(' | ')).filter(saysSomething);
  if ('columns' in node) return sideBySide(node.columns);
  if ('svg' in node) return [];
  return 'picture' in node ? ['[picture]'] : [`[${node.code.format} ${node.code.text.trim().replaceAll('\n', ' ')}]`];
}

/** Short parts make one line; longer ones follow each other. */
function sideBySide(parts: readonly Content[]): string[] {
  const texts = parts.map(linesOf);
  return texts.some((lines) => lines.length > 1) ? texts.flat() : [texts.join(' | ')].filter(saysSomething);
}

const saysSomething = (line: string) => /[^ |]/.test(line);
