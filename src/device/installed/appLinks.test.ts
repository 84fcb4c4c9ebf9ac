import { expect, test, vi } from 'vitest';
import { createAppLinks } from './appLinks.ts';

function open(launchLink?: string) {
  let arrive: (link: string) => unknown = () => {};
  const links = createAppLinks({
    launchLink: () => launchLink,
    listen: (arrived) => {
      arrive = arrived;
    },
    addressOf: (place) => place,
  });
  links.start();
  const heard: string[] = [];
  /** Somebody who takes the links that contain one of these words. */
  const subscribe = (name: string, ...wanted: string[]) =>
    links.subscribe((link) => {
      heard.push(`${name}: ${link}`);
      return wanted.some((word) => link.includes(word));
    });
  return { heard, subscribe, arrive: (link: string) => arrive(link) };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

test('a link is for the newest who wants it', async () => {
  const { heard, subscribe, arrive } = open();
  subscribe('home', 'files', 'ticket');
  const leaveSettings = subscribe('settings', 'ticket');
  await arrive('ticket=1');
  await arrive('files');
  await arrive('files');
  leaveSettings();
  await arrive('ticket=2');
  expect(heard).toEqual(['settings: ticket=1', 'settings: files', 'home: files', 'home: ticket=2']);
});

test('the link that opened the app waits until somebody takes it, and comes only once', async () => {
  const { heard, subscribe, arrive } = open('ticket=1');
  subscribe('home', 'files');
  subscribe('settings', 'ticket');
  subscribe('portal', 'ticket');
  await settled();
  await arrive('ticket=1');
  expect(heard).toEqual(['home: ticket=1', 'settings: ticket=1']);
});

test('a link that the system delivers twice comes once; one that the user opens again comes again', async () => {
  vi.useFakeTimers();
  const { heard, subscribe, arrive } = open('token=1');
  subscribe('home', 'token');
  await arrive('token=1');
  expect(heard).toEqual(['home: token=1']);
  // They read that they have to sign out first, and do so.
  await vi.advanceTimersByTimeAsync(5000);
  await arrive('token=1');
  await arrive('token=1');
  expect(heard).toEqual(['home: token=1', 'home: token=1']);
  vi.useRealTimers();
});
