import { expect, it } from 'vitest';
import { getColorByKelvin } from './getColorByKelvin';

it.each([
  [1000, 'orange', '#ff4400'],
  [3000, 'yellowish', '#ffb16e'],
  [6500, 'almost white', '#fffefa'],
  [6600, 'white', '#ffffff'],
  [10000, 'bluish', '#cadaff'],
])('light of %i kelvin looks %s', (kelvin, _, color) => {
  expect(getColorByKelvin(kelvin)).toBe(color);
});

it('light of an unknown temperature looks like 3000 kelvin', () => {
  expect(getColorByKelvin(undefined)).toBe('#ffb16e');
});
