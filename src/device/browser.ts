/** Opens an address outside the app; false when that was not possible. */
export function openOutside(address: string): boolean {
  const opened = window.open(address, '_blank');
  if (opened) opened.opener = null;
  return opened !== null;
}

/**
 * Goes to a page that will lead back into the app. In a browser it takes the app's place meanwhile: the app could not open the user's data
 * in a second tab.
 */
export function goOutside(address: string) {
  if (!/^https?:\/\//i.test(address)) throw new Error(`Not a web address: ${address}`);
  location.assign(address);
}

/** Lets another app of the device take over, such as the one for calls or e-mail. */
export const openLink = (link: string) => location.assign(link);
