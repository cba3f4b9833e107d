import { describe, expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

// A lamp can mix white light into a colour. On the screen, the white then replaces a part of the colour: half of it at 25 %
// white, and all of it from 50 % white on.
describe('if white light is mixed into a colour,', () => {
  const DARK_RED = 55; // white has 255, and halfway between them is 155
  const NO_BLUE = 0;
  const BLUE_OF_WARM_WHITE = 150; // warm white is yellowish, while cold white has the full 255

  it.each([
    ['stays the same with 0 % white', { warmWhite: 0, coldWhite: 0, red: 55 }],
    ['is halfway to white with 25 % warm white', { warmWhite: 25, coldWhite: 0, red: 155 }],
    ['is halfway to white with 25 % cold white', { warmWhite: 0, coldWhite: 25, red: 155 }],
    ['is that of white with 50 % cold white', { warmWhite: 0, coldWhite: 50, red: 255 }],
  ])('its red %s', (_, { warmWhite, coldWhite, red }) => {
    expect(mixColor(DARK_RED, warmWhite, coldWhite)).toBe(red);
  });

  it.each([
    ['is that of warm white with 100 % warm white', { warmWhite: 100, coldWhite: 0, blue: 150 }],
    [
      'is that of cold white with 50 % of both, because cold white also replaces warm white',
      { warmWhite: 50, coldWhite: 50, blue: 255 },
    ],
  ])('its blue %s', (_, { warmWhite, coldWhite, blue }) => {
    expect(mixColor(NO_BLUE, warmWhite, coldWhite, BLUE_OF_WARM_WHITE)).toBe(blue);
  });
});

describe('a text', () => {
  it.each(['#FFF', '#aB12eF'])('is a valid hex colour: %s', (text) => {
    expect(isValidHex(text)).toBe(true);
  });

  it.each(['#ffff', 'ffffff', '#ggg', '#fff\n', ''])('isn’t a valid hex colour: %j', (text) => {
    expect(isValidHex(text)).toBe(false);
  });
});

describe('the colours in a list', () => {
  const red = { red: 255, green: 0, blue: 0 };
  const almostRed = { red: 255, green: 0, blue: 1 };
  const brightRed = { ...red, brightness: 100 };
  const dimmedRed = { ...red, brightness: 5 };

  it.each([
    ['are equal if all their channels are the same', { colors: [red, red], areEqual: true }],
    ['differ if one channel does', { colors: [red, almostRed], areEqual: false }],
    ['are equal even if their brightness differs', { colors: [brightRed, dimmedRed], areEqual: true }],
    ['count as equal if there is only one', { colors: [red], areEqual: true }],
    ['don’t count as equal if the list is empty', { colors: [], areEqual: false }],
  ])('%s', (_, { colors, areEqual }) => {
    expect(areAllColorsEqual(colors)).toBe(areEqual);
  });
});
