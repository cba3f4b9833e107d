import { describe, expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

// `mixColor` returns how bright a colour channel looks, from 0 to 255, when the lamp adds white light.
describe('a colour channel', () => {
  it('stays the same without white', () => {
    expect(mixColor(55, 0, 0)).toBe(55);
  });

  it.each([
    ['warm', { warmWhite: 25, coldWhite: 0 }],
    ['cold', { warmWhite: 0, coldWhite: 25 }],
  ])('looks halfway to white with 25 % %s white', (_, { warmWhite, coldWhite }) => {
    const halfwayFrom55To255 = 155;
    expect(mixColor(55, warmWhite, coldWhite)).toBe(halfwayFrom55To255);
  });

  it('is hidden by 50 % white', () => {
    expect(mixColor(55, 0, 50)).toBe(255);
  });
});

// Warm white is yellowish, so it contains less blue than cold white.
describe('the blue of white light', () => {
  const BLUE_OF_WARM_WHITE = 150;
  const BLUE_OF_COLD_WHITE = 255;

  it('is low for warm white', () => {
    expect(mixBlue({ warmWhite: 100, coldWhite: 0 })).toBe(BLUE_OF_WARM_WHITE);
  });

  it('is high for equal parts, because cold white hides warm white', () => {
    expect(mixBlue({ warmWhite: 50, coldWhite: 50 })).toBe(BLUE_OF_COLD_WHITE);
  });

  function mixBlue({ warmWhite, coldWhite }: { warmWhite: number; coldWhite: number }) {
    return mixColor(0, warmWhite, coldWhite, BLUE_OF_WARM_WHITE);
  }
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

  it('are equal only if all their channels are the same', () => {
    const almostRed = { red: 255, green: 0, blue: 1 };
    expect(areAllColorsEqual([red, red])).toBe(true);
    expect(areAllColorsEqual([red, almostRed])).toBe(false);
  });

  it('are equal even if their brightness differs', () => {
    const brightRed = { ...red, brightness: 100 };
    const dimmedRed = { ...red, brightness: 5 };
    expect(areAllColorsEqual([brightRed, dimmedRed])).toBe(true);
  });

  it('count as equal if there is only one', () => {
    expect(areAllColorsEqual([red])).toBe(true);
  });

  it('don’t count as equal if the list is empty', () => {
    expect(areAllColorsEqual([])).toBe(false);
  });
});
