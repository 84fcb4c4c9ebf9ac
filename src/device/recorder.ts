import { hasTrialDevices } from './trial.ts';

/**
 * For tests: after `localStorage.handedOver = '[]'` nothing leaves the app, and that list says what was asked for, such as
 * `{ "way": "print", "file": "invoice.pdf" }`.
 */
export function recordRequest(request: { way: 'print' | 'share' | 'open' | 'email'; file: string; to?: string }): boolean {
  const earlier = hasTrialDevices && localStorage.getItem('handedOver');
  if (!earlier) return false;
  localStorage.setItem('handedOver', JSON.stringify([...JSON.parse(earlier), request]));
  return true;
}
