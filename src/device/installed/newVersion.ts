const name = 'new version';

/** Has this window go along when the user takes a new version of the app in another one. The customer's display does so too. */
export function followNewVersion() {
  const others = new BroadcastChannel(name);
  others.onmessage = () => location.reload();
  if (!sessionStorage.getItem(name)) return;
  sessionStorage.removeItem(name);
  others.postMessage('taken');
}

/** Starts this window anew, and the others once it is back: only one can have the local data, and the user is here. */
export function restartAll() {
  sessionStorage.setItem(name, 'taken');
  location.reload();
}
