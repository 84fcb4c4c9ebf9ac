import * as sentry from '@sentry/browser';
import { expect, test, vi } from 'vitest';
import { FailedAnswer, NoAnswer, StaleAnswer } from '../server/failure.ts';
import { type LoadPage, open, providePages } from '../ui/navigation.tsx';
import { isReported } from './filter.ts';
import { setDetailedLogging } from './log.ts';
import { catchErrors, sampleRateFrom, startReports } from './reports.ts';
import { scrub } from './scrub.ts';

vi.hoisted(() => vi.stubEnv('VITE_ERROR_REPORT_DSN', 'https://key@reports.example/1'));
vi.mock('@sentry/browser', () => ({ init: vi.fn(), setUser: vi.fn(), addBreadcrumb: vi.fn(), captureException: vi.fn() }));

const event = (value: string) => ({ exception: { values: [{ type: 'Error', value }] } });

test('failures that the user can act on are never reported, those of the network only with detailed logging', () => {
  const refused = new FailedAnswer([{ message: 'Nema robe', extensions: { code: 'GlobalValidationException' } }]);
  const wrapped = new Error('saving failed', { cause: refused });
  const cases: [Parameters<typeof isReported>, boolean, boolean][] = [
    [[event('TypeError: x is undefined')], true, true],
    [[event('Connection refused')], false, true],
    [[event('Poslužitelj trenutno nije dostupan'), new NoAnswer('Poslužitelj trenutno nije dostupan')], false, true],
    [[event('saving failed'), wrapped], false, false],
    [[event(`{ "code" : 'GlobalValidationException' }`)], false, false],
    [[event('x'), new StaleAnswer()], false, false],
  ];
  for (const [argument, ordinary, detailed] of cases) {
    setDetailedLogging(false);
    expect(isReported(...argument)).toBe(ordinary);
    setDetailedLogging(true);
    expect(isReported(...argument)).toBe(detailed);
  }
});

test('no secret, file or endless list gets into a report', () => {
  const variables = {
    settings: { oldPassword: 'a', code: 'b', acCode: 'kept', fiscCertPrivateKey: [1, 2, 3] },
    answer: { demoLogin: 'c', loginAsUser: 'd', lastLogin: 'kept', paymentProviderResponse: 'e' },
    draft: { cardPayment: { paid: {} } },
    file: new Uint8Array(1000),
    bytes: [1, 2, 3],
    names: Array.from({ length: 120 }, (_, index) => `n${index}`),
  };
  const clean = scrub(variables) as typeof variables;
  expect(clean.settings).toEqual({ oldPassword: '<hidden>', code: '<hidden>', acCode: 'kept', fiscCertPrivateKey: '<hidden>' });
  expect(clean.answer).toEqual({ demoLogin: '<hidden>', loginAsUser: '<hidden>', lastLogin: 'kept', paymentProviderResponse: '<hidden>' });
  expect(clean.draft).toEqual({ cardPayment: '<hidden>' });
  expect([clean.file, clean.bytes]).toEqual(['<1000 bytes omitted>', '<3 bytes omitted>']);
  expect(clean.names).toHaveLength(51);
  expect(clean.names.at(-1)).toBe('<70 more items>');
});

test('a start without an error reports none, and a report names the pages that were opened before', async () => {
  const heard: Record<string, (event: object) => void> = {};
  const Home = () => null;
  providePages((async () => ({ default: Home })) as unknown as LoadPage);
  vi.stubGlobal('addEventListener', (type: string, listener: (event: object) => void) => {
    heard[type] = listener;
  });
  catchErrors();
  heard.error?.({ message: 'ResizeObserver loop completed with undelivered notifications.', error: null });
  void open('home');
  const error = new Error('x is undefined');
  heard.error?.({ message: error.message, error });
  await startReports();
  expect(vi.mocked(sentry.captureException).mock.calls).toEqual([[error]]);
  expect(sentry.addBreadcrumb).toHaveBeenCalledWith(expect.objectContaining({ category: 'navigation', message: 'home' }));
});

test.each([
  [' 0.25 ', 0.25],
  ['1.5', 0.1],
  ['-0.1', 0.1],
  ['much', 0.1],
  ['', 0.1],
  ['0', 0],
])('a sample rate of %j is %d', (text, rate) => {
  expect(sampleRateFrom(text)).toBe(rate);
});
