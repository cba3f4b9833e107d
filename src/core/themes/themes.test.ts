import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../colors/colors';
import { getContrast, layColor } from '../colors/contrast';
import { makeReadable } from './readableColors';
import { type Color, themes } from './themes';

// The lowest contrasts at which texts can be read, drawings recognised, and light noticed.
const FOR_TEXTS = 4.5;
const FOR_DRAWINGS = 3;
const FOR_LIGHT = 1.5;

describe.each(themes)('in the theme $name', ({ colors }) => {
  const theme = makeReadable(colors);
  const { background, card, secondCard } = getColorsBehindTexts(theme);

  it.each([
    ['normal', theme.text],
    ['selected', theme.accent],
    ['less important', theme.quiet],
    ['dangerous', theme.danger],
    ['successful', theme.success],
    ['outlined', theme.button.outline],
  ])('%s texts are readable on the background and on cards', (_, color) => {
    expect(getLowestContrast(color, [background, card, secondCard])).toBeGreaterThanOrEqual(FOR_TEXTS);
  });

  it.each([
    ['drawings', theme.tone],
    ['borders of icons', theme.icon.border],
  ])('%s are visible on cards', (_, color) => {
    expect(getLowestContrast(color, [card, secondCard])).toBeGreaterThanOrEqual(FOR_DRAWINGS);
  });

  it('tabs are visible on the background', () => {
    expect(getLowestContrast(theme.tab.active, [background])).toBeGreaterThanOrEqual(FOR_DRAWINGS);
    expect(getLowestContrast(theme.tab.inactive, [background])).toBeGreaterThanOrEqual(FOR_DRAWINGS);
  });

  it.each([
    ['warm white', '#ffa757'],
    ['pale orange', '#ffcea6'],
    ['red', '#ff0000'],
    ['blue', '#0000ff'],
  ])('a lamp’s %s light is drawn in its own colour', (_, light) => {
    expect(theme.drawLight(light)).toBe(light);
  });

  it.each([
    ['white', '#fffefa'],
    ['yellow', '#ffff00'],
    ['dark blue', '#22306e'],
    ['almost black', '#201000'],
  ])('a lamp’s %s light is visible on a card, if necessary in a stronger colour', (_, light) => {
    expect(getLowestContrast(theme.drawLight(light)!, [card])).toBeGreaterThanOrEqual(FOR_LIGHT);
  });
});

it('a theme’s own colours are used where they are readable', () => {
  const winter = themes.find(({ name }) => name === 'Tovra Winter')!.colors;
  const readable = makeReadable(winter);
  expect(readable.accent).toBe(winter.accent);
  expect(readable.tab.active).toBe(winter.tab.active);
});

it('drawings have the accent colour of the theme where it is visible', () => {
  const winter = themes.find(({ name }) => name === 'Tovra Winter')!.colors;
  expect(makeReadable(winter).tone).toBe(winter.accent);
});

it('selected texts look like normal ones if the theme’s accent is too pale', () => {
  const lightTheme = themes.find(({ name }) => name === 'Tovra Light')!.colors;
  const darkText = '#201e33';
  const paleAccent = '#8f8e98';
  const readable = makeReadable({ ...lightTheme, text: darkText, accent: paleAccent });
  expect(readable.accent).toBe(darkText);
});

/** Mixes the colours of the background and cards, which may be half transparent, with those behind them. */
function getColorsBehindTexts(theme: ReturnType<typeof makeReadable>) {
  const black = { red: 0, green: 0, blue: 0 };
  const behindBackground = layColor(theme.backgroundSecondary, black);
  const background = layColor(theme.background, behindBackground);
  return {
    background,
    card: layColor(theme.card, background),
    secondCard: layColor(theme.cardSecondary, background),
  };
}

/** Returns the contrast of a colour on the ground where it is hardest to see. */
function getLowestContrast(color: Color, grounds: RGBColor[]) {
  return Math.min(...grounds.map((ground) => getContrast(layColor(color, ground), ground)));
}
