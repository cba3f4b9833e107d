import { expect, it } from 'vitest';
import { hexToRgb, rgbToHex, hexToRGB as toCssColor } from './colorTexts';

it('a colour text has two hexadecimal digits for each channel', () => {
  expect(rgbToHex({ red: 255, green: 0, blue: 15 })).toBe('#ff000f');
  expect(hexToRgb('#FF000F')).toEqual({ red: 255, green: 0, blue: 15 });
});

it('channels are limited to 255 and rounded down in a colour text', () => {
  expect(rgbToHex({ red: 300, green: 127.9, blue: 0 })).toBe('#ff7f00');
});

it('an invalid or missing colour has no text, or the given default', () => {
  expect(rgbToHex(undefined)).toBeUndefined();
  expect(rgbToHex({ red: -1, green: 0, blue: 0 }, '#ffffff')).toBe('#ffffff');
});

it('channels that are missing in a colour text are 255', () => {
  expect(hexToRgb('#12')).toEqual({ red: 0x12, green: 255, blue: 255 });
});

it('an empty text is no colour', () => {
  expect(hexToRgb('')).toBeUndefined();
});

it('a colour for CSS can be transparent', () => {
  expect(toCssColor('#F28C2A')).toBe('rgb(242,140,42)');
  expect(toCssColor('#F28C2A', 0.5)).toBe('rgba(242,140,42,0.5)');
});
