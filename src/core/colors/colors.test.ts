import { describe, expect, it } from 'vitest';
import { areAllColorsEqual, isValidHex, mixColor } from './colors';

// A lamp can mix white light into a colour. On the screen, the white then replaces a part of the colour: half of it at 25 %
// white, and all of it from 50 % white on. Each channel is mixed separately. Cold white has 255 in all channels, but warm
// white is yellowish, so it has less blue.
describe('a channel of a colour with white light', () => {
  interface Case {
    channel: number;
    /** In percent. By default, 0. */
    warmWhite?: number;
    coldWhite?: number;
    channelOfWarmWhite?: number;
    result: number;
  }

  it.each<[string, Case]>([
    ['stays the same at 0 %', { channel: 55, result: 55 }],
    ['is halfway to white at 25 % warm white', { channel: 55, warmWhite: 25, result: 155 }],
    ['is halfway to white at 25 % cold white', { channel: 55, coldWhite: 25, result: 155 }],
    ['is that of cold white from 50 % on', { channel: 55, coldWhite: 50, result: 255 }],
    ['is that of warm white at 100 %', { channel: 0, warmWhite: 100, channelOfWarmWhite: 150, result: 150 }],
    [
      'is that of cold white at 50 % of both, because cold white also replaces warm white',
      { channel: 0, warmWhite: 50, coldWhite: 50, channelOfWarmWhite: 150, result: 255 },
    ],
  ])('%s', (_, { channel, warmWhite = 0, coldWhite = 0, channelOfWarmWhite, result }) => {
    expect(mixColor(channel, warmWhite, coldWhite, channelOfWarmWhite)).toBe(result);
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
