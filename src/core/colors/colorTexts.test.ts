import { expect, test } from 'vitest';
import { hexToRGB, hexToRgb, rgbToHex } from './colorTexts';
import { getColorByKelvin } from './getColorByKelvin';

test('converts colours to text, with channels of at most 255', () => {
  expect(rgbToHex({ red: 300, green: 0, blue: 15 })).toBe('#ff000f');
  expect(rgbToHex({ red: 127.9, green: 0, blue: 0 })).toBe('#7f0000');
  expect(rgbToHex({ red: -1, green: 0, blue: 0 }, '#ffffff')).toBe('#ffffff');
  expect(rgbToHex(undefined)).toBeUndefined();
});

test('reads complete and partial colour texts', () => {
  expect(hexToRgb('#A6A5AD')).toEqual({ red: 166, green: 165, blue: 173 });
  expect(hexToRgb('#12')).toEqual({ red: 18, green: 255, blue: 255 });
  expect(hexToRgb('')).toBeUndefined();
  expect(hexToRGB('#F28C2A')).toBe('rgb(242,140,42)');
  expect(hexToRGB('#F28C2A', 0.5)).toBe('rgba(242,140,42,0.5)');
});

test.each([
  [undefined, '#ffb16e'],
  [1000, '#ff4400'],
  [6500, '#fffefa'],
  [6600, '#ffffff'],
  [10000, '#cadaff'],
])('white light of %s K looks like %s', (kelvin, color) => {
  expect(getColorByKelvin(kelvin)).toBe(color);
});
