import { describe, expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

describe('white light added to a colour channel', () => {
  it.each([
    ['changes nothing at 0 %', { channel: 0, warm: 0, cold: 0, looksLike: 0 }],
    ['replaces half of the colour at 25 % warm white', { channel: 100, warm: 25, cold: 0, looksLike: 178 }],
    ['replaces half of the colour at 25 % cold white', { channel: 100, warm: 0, cold: 25, looksLike: 178 }],
  ])('%s', (_, { channel, warm, cold, looksLike }) => {
    expect(mixColor(channel, warm, cold)).toBe(looksLike);
  });

  it('replaces the whole colour by that of the warm white', () => {
    expect(mixColor(0, 100, 0, 150)).toBe(150);
  });

  it('looks cold if there is as much cold white as warm white', () => {
    expect(mixColor(0, 50, 50, 150)).toBe(255);
  });
});

it.each([
  ['#FFF', true],
  ['#aB12eF', true],
  ['#ffff', false],
  ['ffffff', false],
  ['#ggg', false],
  ['#fff\n', false],
  ['', false],
])('%j is a colour: %s', (text, isValid) => {
  expect(isValidHex(text)).toBe(isValid);
});

describe('colours are equal', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const dimmedRed = { ...red, brightness: 5 };
  const almostRed = { ...red, blue: 1 };

  it('if they look the same', () => {
    expect(areAllColorsEqual([red])).toBe(true);
    expect(areAllColorsEqual([red, dimmedRed])).toBe(true);
    expect(areAllColorsEqual([red, almostRed])).toBe(false);
  });

  it('only if there are any', () => {
    expect(areAllColorsEqual([])).toBe(false);
  });
});
