import { describe, expect, it } from 'vitest';
import type { RGBColor } from '../colors/colors';
import { getContrast, layColor } from '../colors/contrast';
import { makeReadable } from './readableColors';
import { type Color, themes } from './themes';

const BLACK = { red: 0, green: 0, blue: 0 };

describe.each(themes)('in the theme $name', ({ colors }) => {
  const theme = makeReadable(colors);
  const background = layColor(theme.background, layColor(theme.backgroundSecondary, BLACK));
  const card = layColor(theme.card, background);
  const secondCard = layColor(theme.cardSecondary, background);

  it.each<[string, Color]>([
    ['text', theme.text],
    ['accent', theme.accent],
    ['quiet', theme.quiet],
    ['danger', theme.danger],
    ['success', theme.success],
    ['button.outline', theme.button.outline],
  ])('texts in the colour "%s" are readable on the background and on cards', (_, color) => {
    expect(getWeakestContrast(color, [background, card, secondCard])).toBeGreaterThanOrEqual(4.5);
  });

  it.each<[string, Color]>([
    ['tone', theme.tone],
    ['icon.border', theme.icon.border],
  ])('drawings in the colour "%s" are visible on cards', (_, color) => {
    expect(getWeakestContrast(color, [card, secondCard])).toBeGreaterThanOrEqual(3);
  });

  it('tabs are visible on the background', () => {
    expect(getWeakestContrast(theme.tab.active, [background])).toBeGreaterThanOrEqual(3);
    expect(getWeakestContrast(theme.tab.inactive, [background])).toBeGreaterThanOrEqual(3);
  });

  it.each(['#ffa757', '#ffcea6', '#ff0000', '#0000ff'])(
    'the light %s is drawn in its own colour',
    (light) => {
      expect(theme.drawLight(light)).toBe(light);
    },
  );

  it.each(['#fffefa', '#ffff00', '#22306e', '#201000'])('the light %s is visible on a card', (light) => {
    expect(getWeakestContrast(theme.drawLight(light)!, [card])).toBeGreaterThanOrEqual(1.5);
  });
});

it('colours that are readable stay as they are in the theme', () => {
  const winter = themes.find(({ name }) => name === 'Tovra Winter')!;
  const { accent, tone, tab } = makeReadable(winter.colors);
  expect({ accent, tone, activeTab: tab.active }).toEqual({
    accent: '#9AD3FF',
    tone: '#9AD3FF',
    activeTab: '#1399E4',
  });
});

it('selected elements have the colour of texts if the accent is too pale', () => {
  const light = themes.find(({ name }) => name === 'Tovra Light')!;
  const { accent, text } = makeReadable(light.colors);
  expect(accent).toBe(text);
});

/** Returns the lowest contrast that a colour has on any of these grounds. */
function getWeakestContrast(color: Color, grounds: RGBColor[]) {
  return Math.min(...grounds.map((ground) => getContrast(layColor(color, ground), ground)));
}
