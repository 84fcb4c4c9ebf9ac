/** Numbers are written with blanks, which a link can't have. */
const linkTo = (scheme: 'tel' | 'sms', number: string) => {
  const plain = number.replace(/\s/g, '');
  return plain ? `${scheme}:${encodeURI(plain)}` : undefined;
};

export const callLink = (number: string) => linkTo('tel', number);
export const messageLink = (number: string) => linkTo('sms', number);
export const emailLink = (address: string) => (address ? `mailto:${encodeURIComponent(address)}` : undefined);

const otherScheme = /^(?!https?:\/\/)[a-z][a-z\d+-]*:(?!\d)/i;

/** The address of a web page as somebody typed it, mostly without "https". Anything else could run in the app when it is opened. */
export function webLink(typed: string): string | undefined {
  const text = typed.trim();
  if (!text || otherScheme.test(text)) return;
  const address = /^https?:\/\//i.test(text) ? text : `https://${text}`;
  try {
    return new URL(address) && address;
  } catch {
    return undefined;
  }
}
