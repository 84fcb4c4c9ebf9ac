import { expect, test, vi } from 'vitest';
import { secondDisplay } from './secondDisplay.ts';

/** A display, and what it shows in the end. */
function openDisplay() {
  const draw = vi.fn();
  secondDisplay.listen(draw);
  return (page: string, data?: unknown) => vi.waitFor(() => expect(draw.mock.lastCall).toEqual([page, data]), { timeout: 4000 });
}

test('a display shows the newest bill that is still open, also when it opens later than the app', async () => {
  const shows = openDisplay();
  const sale = secondDisplay.open('newDocument');
  sale.show({ forPayTotal: 12.5 });
  await shows('newDocument', { forPayTotal: 12.5 });
  const other = secondDisplay.open('newDocument');
  other.show({ forPayTotal: 3 });
  await shows('newDocument', { forPayTotal: 3 });
  await openDisplay()('newDocument', { forPayTotal: 3 });
  other.close();
  await shows('newDocument', { forPayTotal: 12.5 });
  sale.close();
  await shows('standby');
});
