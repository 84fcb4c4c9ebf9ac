import { expect, test, vi } from 'vitest';
import { addLayer, goBack } from './layers.ts';

test('the way back closes what lies on top, also when something below it has come later', () => {
  vi.stubGlobal('history', { state: null, pushState: () => undefined });
  const closed: string[] = [];
  const add = (name: string, place: number, order?: number) => {
    const remove = addLayer(
      () => {
        closed.push(name);
        remove();
      },
      place,
      order,
    );
  };
  add('list', 1);
  add('file', 5);
  // The device was turned: first the inner frame of the list's page shows its record alone, then the one around it.
  add('record in the record', 1, 3);
  add('record', 1, 2);
  for (let times = 0; times < 4; times++) goBack();
  expect(closed).toEqual(['file', 'record in the record', 'record', 'list']);
});
