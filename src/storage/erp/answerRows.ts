export type ServerRow = Record<string, unknown>;

const decoder = new TextDecoder();
/** In bytes. Browsers read large texts up to ten times slower than small ones. */
const partSize = 1 << 15;
const [quote, backslash, comma] = [...'"\\,'].map((letter) => letter.charCodeAt(0)) as [number, number, number];
const [curlyOpen, curlyClose, squareOpen, squareClose] = [...'{}[]'].map((letter) => letter.charCodeAt(0)) as [
  number,
  number,
  number,
  number,
];

const beginning = /^\s*\{\s*"data"\s*:\s*\{\s*"\w+"\s*:\s*\[/;
const headOf = (answer: Uint8Array) => decoder.decode(answer.subarray(0, 500));

/** Whether an answer brings a list of rows. Any other is short, and tells that there are none or what went wrong. */
export const isListOfRows = (answer: Uint8Array) => beginning.test(headOf(answer));

/**
 * The rows of an answer with one list, such as `{"data":{"plainTHeSetItem":[…]}}`, a part after the other: a codebook can have a hundred
 * megabytes, and a cheap terminal has no memory for all of its rows at once.
 */
export function* rowsOfAnswer(answer: Uint8Array): Generator<ServerRow[]> {
  const head = headOf(answer);
  const [start] = beginning.exec(head) ?? [];
  if (!start) {
    if (hasNoRows(answer)) return;
    throw new Error(`Not a list of rows: ${head}`);
  }

  let from = start.length;
  let depth = 0;
  for (let at = from; ; at++) {
    const letter = answer[at];
    if (letter === undefined) throw new Error('The answer ends too early');
    if (letter === quote) at = endOfText(answer, at);
    else if (letter === curlyOpen || letter === squareOpen) depth++;
    else if (letter === curlyClose || (letter === squareClose && depth > 0)) depth--;
    else if (letter === squareClose) {
      const { errors } = JSON.parse(`{"data":{"rows":[${decoder.decode(answer.subarray(at))}`) as { errors?: { message: string }[] };
      if (errors?.length) throw new Error(errors.map(({ message }) => message).join(', '));
      yield rowsBetween(answer, from, at);
      return;
    } else if (letter === comma && depth === 0 && at - from > partSize) {
      yield rowsBetween(answer, from, at);
      from = at + 1;
    }
  }
}

/** The server may answer `null` for an empty list; beside errors it says nothing. */
function hasNoRows(answer: Uint8Array): boolean {
  const text = decoder.decode(answer);
  return /^\s*\{\s*"data"\s*:\s*\{\s*"\w+"\s*:\s*null/.test(text) && !text.includes('"errors"');
}

function endOfText(answer: Uint8Array, start: number): number {
  let end = start;
  let isEscaped: boolean;
  do {
    end = answer.indexOf(quote, end + 1);
    if (end < 0) throw new Error('The answer ends too early');
    let backslashes = 0;
    while (answer[end - 1 - backslashes] === backslash) backslashes++;
    isEscaped = backslashes % 2 === 1;
  } while (isEscaped);
  return end;
}

function rowsBetween(answer: Uint8Array, from: number, to: number): ServerRow[] {
  const rows: ServerRow[] = JSON.parse(`[${decoder.decode(answer.subarray(from, to))}]`);
  if (rows.includes(null as never)) throw new Error('The answer has an empty row');
  return rows;
}
