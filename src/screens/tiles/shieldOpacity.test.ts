import { expect, it } from 'vitest';
import { borderOpacity, glowOpacity } from './shieldOpacity';

// The app draws an LED shield with a border and a glow. Both fade when the light is dimmed, but not as much as the light
// itself, so that they stay visible. All numbers are in percent.

it.each([
  { brightness: 100, opacity: 100 },
  { brightness: 50, opacity: 78 },
  { brightness: 10, opacity: 66 },
])('the border has an opacity of $opacity % at a brightness of $brightness %', ({ brightness, opacity }) => {
  expect(100 * borderOpacity(brightness)).toBeCloseTo(opacity);
});

it.each([
  { brightness: 100, opacity: 100 },
  { brightness: 20, opacity: 50 },
  { brightness: 10, opacity: 47.5 },
  { brightness: 4, opacity: 46 },
])('the glow has an opacity of $opacity % at a brightness of $brightness %', ({ brightness, opacity }) => {
  expect(100 * glowOpacity(brightness)).toBeCloseTo(opacity);
});

it('a brightness of 0, which isn’t valid, counts as 10', () => {
  expect(100 * borderOpacity(0)).toBeCloseTo(66);
  expect(100 * glowOpacity(0)).toBeCloseTo(47.5);
});
