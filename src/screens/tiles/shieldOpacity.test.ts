import { expect, it } from 'vitest';
import { borderOpacity, glowOpacity } from './shieldOpacity';

// The app draws an LED shield with a border and a glow. Both fade when the light is dimmed, but not as much as the light
// itself, so that they stay visible.

it.each([
  { brightness: 100, border: 100, glow: 100 },
  { brightness: 50, border: 78, glow: 57.5 },
  { brightness: 10, border: 66, glow: 47.5 },
  { brightness: 4, border: 64.2, glow: 46 },
  { brightness: 0, border: 66, glow: 47.5 }, // isn't valid, and counts as 10
])(
  'at a brightness of $brightness %, the opacity is $border % for the border and $glow % for the glow',
  ({ brightness, border, glow }) => {
    expect({
      border: 100 * borderOpacity(brightness),
      glow: 100 * glowOpacity(brightness),
    }).toEqual({ border: expect.closeTo(border), glow: expect.closeTo(glow) });
  },
);
