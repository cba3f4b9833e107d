import { expect, test } from 'vitest';
import { getHueAndSaturation, hsvToHex } from './hsv';

test.each([
  ['#ff0000', 0, 1],
  ['#ffff00', 60, 1],
  ['#00ff00', 120, 1],
  ['#0000ff', 240, 1],
  ['#ff00ff', 300, 1],
  ['#ff8080', 0, 0.498],
  ['#ffffff', 0, 0],
])('%s has a hue of %i° and a saturation of %f', (color, hue, saturation) => {
  const place = getHueAndSaturation(color);
  expect(place.hue).toBeCloseTo(hue);
  expect(place.saturation).toBeCloseTo(saturation);
  expect(hsvToHex(place.hue, place.saturation, 1)).toBe(color);
});

test('dark and invalid colours have a hue and a saturation, too', () => {
  expect(getHueAndSaturation('#804040')).toEqual({ hue: 0, saturation: 0.5 });
  expect(getHueAndSaturation('#000000')).toEqual({ hue: 0, saturation: 0 });
  expect(getHueAndSaturation('')).toEqual({ hue: 0, saturation: 0 });
});
