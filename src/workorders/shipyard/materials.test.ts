/*
 * Works out on plain values, without server or page, how a work's materials read, merge and get
 * refused, how time spans read, and how a picture's name is made fit for a header.
 */
import { expect, test } from 'vitest';
import { timeSpanText } from './duration.ts';
import type { JobWork } from './jobs.ts';
import { materialName, materialsText, usageProblem, usedMaterials, withNewerMaterials } from './materials.ts';
import { savedPicture } from './savedPicture.ts';

const used = (...details: ({ materialId: number; materialName: string | null; unitOfMeasure: string | null; quantity: number } | null)[]) =>
  ({ materialUsageDetails: details, materials: ' krpe ' }) as unknown as JobWork;

test('what a work used, in lines or in words', () => {
  const oil = { materialId: 1, materialName: 'Ulje', unitOfMeasure: 'l', quantity: 2 };
  const unknown = { materialId: 2, materialName: null, unitOfMeasure: null, quantity: 0.25 };
  // The null is dropped, while a material without name and unit keeps its line: trimming takes the
  // last space, not the leading comma.
  expect(materialsText(used(oil, null, unknown))).toBe('Ulje, 2 l\n, 0,25');
  expect(materialsText(used())).toBe('krpe');
  const materials = withNewerMaterials(usedMaterials(used(oil, unknown)), [{ id: 1, name: 'Motorno ulje', unit: 'l' }]);
  // Id 1 is in both lists and reads as the newer one has it, 2 got its number for a name, and 3 is
  // in neither.
  expect([1, 2, 3].map((id) => materialName(id, materials))).toEqual(['Motorno ulje (l)', '#2', '#3']);
});

// The last case has both problems; doubles are looked for first, so the zero goes untold.
test.each([
  [[], undefined],
  [[{ materialId: 1, quantity: 0 }], 'enter_a_positive_number'],
  [
    [
      { materialId: 1, quantity: 0 },
      { materialId: 1, quantity: 2 },
    ],
    'material_is_there_twice',
  ],
])('what is wrong with %j', (usages, problem) => expect(usageProblem(usages)).toBe(problem));

test('hours go on after a day', () => expect(['PT1H5M', 'P1DT2H'].map(timeSpanText)).toEqual(['01:05:00', '26:00:00']));

test("a picture's name can't end the line that it stands in", async () => {
  const { contentDisposition, savedFilePropertyValue } = await savedPicture(new File([], 'a"\r\nb.jpg'), 7, 'c');
  expect([contentDisposition, savedFilePropertyValue]).toEqual(['form-data; name="file"; filename="a\\"b.jpg"', '7']);
});
