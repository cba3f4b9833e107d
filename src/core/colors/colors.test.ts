import { describe, expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

describe('a colour channel to which a lamp adds white light', () => {
  // `mixColor` returns how bright the channel looks, from 0 to 255. White light of 50 % or more hides the
  // colour completely, so 25 % hides half of it.
  const channel = 100;
  const halfWhite = 178; // halfway between 100 and 255, rounded

  it.each([
    ['stays the same at 0 %', { warmWhite: 0, coldWhite: 0, looksLike: channel }],
    ['looks half white at 25 % warm white', { warmWhite: 25, coldWhite: 0, looksLike: halfWhite }],
    ['looks half white at 25 % cold white', { warmWhite: 0, coldWhite: 25, looksLike: halfWhite }],
  ])('%s', (_, { warmWhite, coldWhite, looksLike }) => {
    expect(mixColor(channel, warmWhite, coldWhite)).toBe(looksLike);
  });

  // Warm white contains less blue than pure white, which has 255. So `mixColor` gets the amount for the blue channel.
  const blueOfWarmWhite = 150;

  it('looks warm white at 100 % warm white', () => {
    const light = { warmWhite: 100, coldWhite: 0 };
    expect(mixColor(0, light.warmWhite, light.coldWhite, blueOfWarmWhite)).toBe(blueOfWarmWhite);
  });

  it('looks cold white, not warm white, if both hide the colour', () => {
    const light = { warmWhite: 50, coldWhite: 50 };
    const blueOfColdWhite = 255;
    expect(mixColor(0, light.warmWhite, light.coldWhite, blueOfWarmWhite)).toBe(blueOfColdWhite);
  });
});

it.each(['#FFF', '#aB12eF'])('%s is a colour', (text) => {
  expect(isValidHex(text)).toBe(true);
});

it.each(['#ffff', 'ffffff', '#ggg', '#fff\n', ''])('%j is no colour', (text) => {
  expect(isValidHex(text)).toBe(false);
});

describe('a list of colours counts as equal', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const almostRed = { red: 255, green: 0, blue: 1 };

  it('only if all channels are the same', () => {
    expect(areAllColorsEqual([red, red])).toBe(true);
    expect(areAllColorsEqual([red, almostRed])).toBe(false);
  });

  it('even if the brightness differs', () => {
    const brightRed = { ...red, brightness: 100 };
    const dimmedRed = { ...red, brightness: 5 };
    expect(areAllColorsEqual([brightRed, dimmedRed])).toBe(true);
  });

  it('if it has one colour, but not if it is empty', () => {
    expect(areAllColorsEqual([red])).toBe(true);
    expect(areAllColorsEqual([])).toBe(false);
  });
});
