import { expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

it.each([
  [0, 100, 0, 150, 150],
  [0, 0, 0, 255, 0],
  [100, 25, 0, 255, 178],
  [100, 0, 25, 255, 178],
  [0, 50, 50, 150, 255],
])(
  'channel %i with %i %% warm and %i %% cold white towards %i looks like %i',
  (channel, warm, cold, target, mixed) => {
    expect(mixColor(channel, warm, cold, target)).toBe(mixed);
  },
);

it.each([
  ['#FFF', true],
  ['#aB12eF', true],
  ['#ffff', false],
  ['ffffff', false],
  ['#ggg', false],
  ['#fff\n', false],
  ['', false],
])('%j is a colour: %s', (text, valid) => {
  expect(isValidHex(text)).toBe(valid);
});

it('colours are equal if there is at least one and all look the same', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const lists = [[], [red], [red, { ...red, brightness: 5 }], [red, { ...red, blue: 1 }]];
  expect(lists.map(areAllColorsEqual)).toEqual([false, true, true, false]);
});
