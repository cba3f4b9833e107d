import { describe, expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

/*
 * Lamps can add white light to a colour, so that red looks pink, for example. `mixColor` returns how one channel of the
 * colour looks then, from 0 to 255. From 50 % on, white light hides everything to which it's added.
 */
describe('the red of a lamp', () => {
  const red = 100;

  it('looks the same without white light', () => {
    const warmWhite = 0;
    const coldWhite = 0;
    expect(mixColor(red, warmWhite, coldWhite)).toBe(100);
  });

  it.each([
    ['25 % warm white', { warmWhite: 25, coldWhite: 0 }],
    ['25 % cold white', { warmWhite: 0, coldWhite: 25 }],
  ])('is half hidden by %s', (_, { warmWhite, coldWhite }) => {
    const halfwayFrom100To255 = 178; // 50 % would hide the red completely
    expect(mixColor(red, warmWhite, coldWhite)).toBe(halfwayFrom100To255);
  });
});

describe('the blue of a lamp that only shines white', () => {
  const BLUE_OF_WARM_WHITE = 150; // warm white is yellowish, so it contains less blue than cold white
  const BLUE_OF_COLD_WHITE = 255;

  it('is that of warm white at 100 % warm white', () => {
    expect(mixBlue({ warmWhite: 100, coldWhite: 0 })).toBe(BLUE_OF_WARM_WHITE);
  });

  it('is that of cold white at 50 % of both whites, because cold white is added last and hides warm white', () => {
    expect(mixBlue({ warmWhite: 50, coldWhite: 50 })).toBe(BLUE_OF_COLD_WHITE);
  });

  function mixBlue({ warmWhite, coldWhite }: { warmWhite: number; coldWhite: number }) {
    const noBlue = 0;
    return mixColor(noBlue, warmWhite, coldWhite, BLUE_OF_WARM_WHITE);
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
