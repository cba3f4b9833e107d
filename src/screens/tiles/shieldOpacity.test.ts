import { expect, it } from 'vitest';
import { borderOpacity, glowOpacity } from './shieldOpacity';

// The app draws an LED shield with a border and a glow. Both fade when the light is dimmed, but not as much as the light
// itself, so that they stay visible. If the border's opacity is below 90 %, it is raised by 70 % of the difference. If the
// glow's opacity is below 60 %, it is raised by 75 % of the difference.

it.each([
  { brightness: 100, border: 1, glow: 1 },
  { brightness: 40, border: 0.75, glow: 0.55 },
  { brightness: 10, border: 0.66, glow: 0.475 },
  { brightness: 4, border: 0.642, glow: 0.46 },
  { brightness: 0, border: 0.66, glow: 0.475 }, // isn't valid, and counts as 10
])(
  'at a brightness of $brightness %, the opacity is $border for the border and $glow for the glow',
  (row) => {
    expect(borderOpacity(row.brightness)).toBeCloseTo(row.border, 4);
    expect(glowOpacity(row.brightness)).toBeCloseTo(row.glow, 4);
  },
);
