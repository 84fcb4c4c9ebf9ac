/** Computes again only when something else belongs to the object. For records that never change: a changed line is a new object. */
export function oncePer<Subject extends object, Rest extends readonly unknown[], Result>(
  compute: (subject: Subject, ...rest: Rest) => Result,
): (subject: Subject, ...rest: Rest) => Result {
  const known = new WeakMap<Subject, { rest: Rest; result: Result }>();
  return (subject, ...rest) => {
    const last = known.get(subject);
    if (last?.rest.every((value, index) => value === rest[index])) return last.result;
    const result = compute(subject, ...rest);
    known.set(subject, { rest, result });
    return result;
  };
}
