/** Answers to signing in are tokens too: login, demoLogin, loginAsUser … What a card terminal says tells of somebody's card. */
const secretName = /^task(data|result)$|password|token|ticket|secret|privatekey|payment(provider)?response|^cardpayment$|^(demo)?login/i;
const hidden = '<hidden>';
const shownElements = 50;

/** A copy that may go into logs and reports: without secrets, files and endless lists. `most` is the longest list that stays whole. */
export function scrub(value: unknown, most = shownElements): unknown {
  if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return `<${value.byteLength} bytes omitted>`;
  if (Array.isArray(value)) {
    if (value.length > 0 && value.every(Number.isInteger)) return `<${value.length} bytes omitted>`;
    const elements = value.slice(0, most).map((element) => scrub(element, most));
    return value.length > most ? [...elements, `<${value.length - most} more items>`] : elements;
  }
  if (typeof value !== 'object' || value === null || value instanceof Error) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [name, secretName.test(name) || name === 'code' ? hidden : scrub(entry, most)]),
  );
}
