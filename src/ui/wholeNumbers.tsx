/** Letters and figures with hyphens, such as "26-3000-0000432" and "RN-2026-0030". */
const number = /((?=[\p{L}-]*\d)[\p{L}\d/]+(?:-[\p{L}\d/]+)+)/u;

/** The longest that every line has room for. */
const maxLength = 20;

/** A text in which no document's number breaks at its hyphens: in two lines, it reads as two. */
export const withWholeNumbers = (text: string | null | undefined) =>
  text?.split(number).map((part, index) =>
    index % 2 && part.length <= maxLength ? (
      <span key={index} style={{ whiteSpace: 'nowrap' }}>
        {part}
      </span>
    ) : (
      part
    ),
  );
