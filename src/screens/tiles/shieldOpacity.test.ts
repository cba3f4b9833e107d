import { expect, it } from 'vitest';
import { borderOpacity, glowOpacity } from './shieldOpacity';

// The app draws an LED shield with a border and a glow. Both fade when the light is dimmed, but not as much as the light
// itself, so that they stay visible. All numbers are in percent.

it.each([
  [100, { opacity: 100 }],
  [50, { opacity: 78 }], // 50 and 70 % of the 40 that are missing to 90
  [10, { opacity: 66 }], // 10 and 70 % of the 80 that are missing to 90
  [0, { opacity: 66 }], // like 10, since 0 isn't a valid brightness
])('the border of a shield is visible at a brightness of %i percent', (brightness, { opacity }) => {
  expect(100 * borderOpacity(brightness)).toBeCloseTo(opacity);
});

it.each([
  [100, { opacity: 100 }],
  [20, { opacity: 50 }], // 20 and 75 % of the 40 that are missing to 60
  [4, { opacity: 46 }], // 4 and 75 % of the 56 that are missing to 60
  [0, { opacity: 47.5 }], // like 10, since 0 isn't a valid brightness
])('the glow of a shield is visible at a brightness of %i percent', (brightness, { opacity }) => {
  expect(100 * glowOpacity(brightness)).toBeCloseTo(opacity);
});
