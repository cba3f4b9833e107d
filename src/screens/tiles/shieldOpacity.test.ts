import { describe, expect, it } from 'vitest';
import { borderOpacity, glowOpacity } from './shieldOpacity';

// The app draws an LED shield with a border and a glow. Both fade when the light is dimmed, but not as much as the light
// itself, so that they stay visible. All numbers are in percent.

describe('at a brightness of', () => {
  it.each([
    { brightness: 100, opacity: 100 },
    { brightness: 50, opacity: 78 },
    { brightness: 10, opacity: 66 },
    { brightness: 0, opacity: 66 }, // like 10, since 0 isn't a valid brightness
  ])('$brightness %, the border of a shield has an opacity of $opacity %', ({ brightness, opacity }) => {
    expect(100 * borderOpacity(brightness)).toBeCloseTo(opacity);
  });

  it.each([
    { brightness: 100, opacity: 100 },
    { brightness: 20, opacity: 50 },
    { brightness: 4, opacity: 46 },
    { brightness: 0, opacity: 47.5 }, // like 10, since 0 isn't a valid brightness
  ])('$brightness %, the glow of a shield has an opacity of $opacity %', ({ brightness, opacity }) => {
    expect(100 * glowOpacity(brightness)).toBeCloseTo(opacity);
  });
});
