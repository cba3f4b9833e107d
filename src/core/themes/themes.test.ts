import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../colors/colors';
import { getContrast, layColor } from '../colors/contrast';
import { makeReadable } from './readableColors';
import { type Color, themes } from './themes';

// The lowest contrasts at which texts can be read, drawings recognised, and light noticed.
const FOR_TEXTS = 4.5;
const FOR_DRAWINGS = 3;
const FOR_LIGHT = 1.5;

const black = { red: 0, green: 0, blue: 0 };

describe.each(themes)('in the theme $name', (theme) => {
  const colors = makeReadable(theme.colors);
  // Backgrounds and cards can be half transparent, so each is mixed with what is behind it.
  const background = layColor(colors.background, layColor(colors.backgroundSecondary, black));
  const cards = [layColor(colors.card, background), layColor(colors.cardSecondary, background)];

  it.each([
    ['normal', colors.text],
    ['selected', colors.accent],
    ['less important', colors.quiet],
    ['dangerous', colors.danger],
    ['successful', colors.success],
    ['outlined', colors.button.outline],
  ])('%s texts are readable on the background and on cards', (_, color) => {
    expect(getLowestContrast(color, [background, ...cards])).toBeGreaterThanOrEqual(FOR_TEXTS);
  });

  it.each([
    ['drawings', colors.tone],
    ['the borders of icons', colors.icon.border],
  ])('%s are visible on cards', (_, color) => {
    expect(getLowestContrast(color, cards)).toBeGreaterThanOrEqual(FOR_DRAWINGS);
  });

  it.each(['active', 'inactive'] as const)('%s tabs are visible on the background', (tab) => {
    expect(getLowestContrast(colors.tab[tab], [background])).toBeGreaterThanOrEqual(FOR_DRAWINGS);
  });

  it.each([
    ['warm white', '#ffa757'],
    ['pale orange', '#ffcea6'],
    ['red', '#ff0000'],
    ['blue', '#0000ff'],
  ])('a lamp’s %s light is drawn in its own colour', (_, light) => {
    expect(colors.drawLight(light)).toBe(light);
  });

  it.each([
    ['white', '#fffefa'],
    ['yellow', '#ffff00'],
    ['dark blue', '#22306e'],
    ['almost black', '#201000'],
  ])('a lamp’s %s light is visible on cards, if necessary in a stronger colour', (_, light) => {
    expect(getLowestContrast(colors.drawLight(light)!, cards)).toBeGreaterThanOrEqual(FOR_LIGHT);
  });
});

// Phones store the id of the theme that the user has chosen, and a picture whose name contains this id.
it('the themes have the same ids in all versions of the app', () => {
  const idsByName = Object.fromEntries(themes.map(({ name, id }) => [name, id]));

  expect(idsByName).toEqual({
    'Tovra Light': '1',
    'Tovra Dark': '2',
    'Tovra Winter': '3',
    Vanteri: '4',
    'Tovra Spring': '5',
    Sunny: '6',
    Spooky: '7',
    'EM 2024': '8',
    'Tovra OLED': '9',
  });
});

it('a theme’s own colours are used where they can be seen', () => {
  const winter = themes.find(({ name }) => name === 'Tovra Winter')!.colors;
  const { accent, tone, tab } = makeReadable(winter);

  expect(accent).toBe(winter.accent);
  expect(tone).toBe(winter.accent);
  expect(tab.active).toBe(winter.tab.active);
});

it('selected texts look like normal ones if the theme’s accent colour is too pale', () => {
  const light = themes.find(({ name }) => name === 'Tovra Light')!.colors;
  const paleGrey = '#8f8e98';

  expect(makeReadable({ ...light, accent: paleGrey }).accent).toBe(light.text);
});

/** Returns the contrast of a colour on the ground where it is hardest to see. */
function getLowestContrast(color: Color, grounds: RGBColor[]): number {
  return Math.min(...grounds.map((ground) => getContrast(layColor(color, ground), ground)));
}
