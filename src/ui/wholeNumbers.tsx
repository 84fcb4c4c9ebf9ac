/** A text in which no document's number breaks at its hyphens: in two lines, it reads as two. */
export const withWholeNumbers = (text: string | null | undefined) =>
  text?.split(/(\d+(?:-\d+)+)/).map((part, index) =>
    index % 2 ? (
      <span key={index} style={{ whiteSpace: 'nowrap' }}>
        {part}
      </span>
    ) : (
      part
    ),
  );
