/** The result of an expression such as "2 * (3 + 4) ^ 2"; nothing when it can't be calculated. */
export function calculate(expression: string): number | undefined {
  const parts = expression.match(/\d*\.?\d+(?:e[-+]?\d+)?|\S/gi) ?? [];
  let next = 0;
  const follows = (sign: string) => {
    if (parts[next] !== sign) return false;
    next++;
    return true;
  };

  function sum(): number {
    let value = product();
    for (;;) {
      if (follows('+')) value += product();
      else if (follows('-')) value -= product();
      else return value;
    }
  }

  function product(): number {
    let value = signed();
    for (;;) {
      if (follows('*')) value *= signed();
      else if (follows('/')) value /= signed();
      else return value;
    }
  }

  const signed = (): number => (follows('-') ? -signed() : power());

  function power(): number {
    const base = operand();
    return follows('^') ? base ** signed() : base;
  }

  function operand(): number {
    if (!follows('(')) return Number(parts[next++]);
    const value = sum();
    return follows(')') ? value : Number.NaN;
  }

  const value = sum();
  return next === parts.length && Number.isFinite(value) ? value : undefined;
}
