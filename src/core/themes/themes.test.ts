import { describe, expect, it } from 'vitest';
import { showInTheme } from './testing/showInTheme';
import { themes } from './themes';

// The lowest contrasts at which texts can be read, drawings recognised, and light noticed.
const FOR_TEXTS = 4.5;
const FOR_DRAWINGS = 3;
const FOR_LIGHT = 1.5;

describe.each(themes)('in the theme $name', ({ colors }) => {
  const app = showInTheme(colors);

  it.each(['normal', 'selected', 'less important', 'dangerous', 'successful', 'outlined'] as const)(
    '%s texts are readable on the background and on cards',
    (kind) => {
      expect(app.getContrastOnBackground(app.texts[kind])).toBeGreaterThanOrEqual(FOR_TEXTS);
      expect(app.getContrastOnCards(app.texts[kind])).toBeGreaterThanOrEqual(FOR_TEXTS);
    },
  );

  it('drawings and the borders of icons are visible on cards', () => {
    expect(app.getContrastOnCards(app.drawings)).toBeGreaterThanOrEqual(FOR_DRAWINGS);
    expect(app.getContrastOnCards(app.iconBorders)).toBeGreaterThanOrEqual(FOR_DRAWINGS);
  });

  it('tabs are visible on the background', () => {
    expect(app.getContrastOnBackground(app.tabs.active)).toBeGreaterThanOrEqual(FOR_DRAWINGS);
    expect(app.getContrastOnBackground(app.tabs.inactive)).toBeGreaterThanOrEqual(FOR_DRAWINGS);
  });

  it.each([
    ['warm white', '#ffa757'],
    ['pale orange', '#ffcea6'],
    ['red', '#ff0000'],
    ['blue', '#0000ff'],
  ])('a lamp’s %s light is drawn in its own colour', (_, light) => {
    expect(app.drawLight(light)).toBe(light);
  });

  it.each([
    ['white', '#fffefa'],
    ['yellow', '#ffff00'],
    ['dark blue', '#22306e'],
    ['almost black', '#201000'],
  ])('a lamp’s %s light is visible on cards, if necessary in a stronger colour', (_, light) => {
    expect(app.getContrastOnCards(app.drawLight(light))).toBeGreaterThanOrEqual(FOR_LIGHT);
  });
});

it('a theme’s own colours are used where they can be seen', () => {
  const winter = themes.find(({ name }) => name === 'Tovra Winter')!.colors;
  const app = showInTheme(winter);

  expect(app.texts.selected).toBe(winter.accent);
  expect(app.drawings).toBe(winter.accent);
  expect(app.tabs.active).toBe(winter.tab.active);
});

it('selected texts look like normal ones if the theme’s accent colour is too pale', () => {
  const light = themes.find(({ name }) => name === 'Tovra Light')!.colors;
  const paleGrey = '#8f8e98';
  const app = showInTheme({ ...light, accent: paleGrey });

  expect(app.texts.selected).toBe(light.text);
});
