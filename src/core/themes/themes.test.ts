import { expect, it } from 'vitest';
import { getContrast, layColor } from '../colors/contrast';
import { makeReadable } from './readableColors';
import { themes } from './themes';

it.each(themes)('$name: every text and drawing is readable on its background', ({ colors }) => {
  const { text, accent, quiet, danger, success, tone, button, tab, icon, ...grounds } = makeReadable(colors);
  const background = layColor(
    grounds.background,
    layColor(grounds.backgroundSecondary, { red: 0, green: 0, blue: 0 }),
  );
  const cards = [grounds.card, grounds.cardSecondary].map((card) => layColor(card, background));
  const weakest = (color: string, below = [background, ...cards]) =>
    Math.min(...below.map((ground) => getContrast(layColor(color, ground), ground)));

  for (const [name, color] of Object.entries({
    text,
    accent,
    quiet,
    danger,
    success,
    outline: button.outline,
  }))
    expect(weakest(color), name).toBeGreaterThanOrEqual(4.5);
  for (const [name, color] of Object.entries({ tone, icon: icon.border }))
    expect(weakest(color, cards), name).toBeGreaterThanOrEqual(3);
  for (const [name, color] of Object.entries(tab))
    expect(weakest(color, [background]), name).toBeGreaterThanOrEqual(3);
});

it.each(themes)('$name: light is visible on cards, and keeps its colour if possible', ({ colors }) => {
  const { card, backgroundSecondary, drawLight } = makeReadable(colors);
  const ground = layColor(card, layColor(backgroundSecondary, { red: 0, green: 0, blue: 0 }));
  for (const light of ['#ffa757', '#ffcea6', '#ff0000', '#0000ff']) expect(drawLight(light)).toBe(light);
  for (const light of ['#fffefa', '#ffff00', '#22306e', '#201000'])
    expect(getContrast(layColor(drawLight(light)!, ground), ground), light).toBeGreaterThanOrEqual(1.5);
});

it('readable colours stay as they are in the theme', () => {
  const { accent, tone, tab } = makeReadable(themes.find(({ name }) => name === 'Tovra Winter')!.colors);
  expect([accent, tone, tab.active]).toEqual(['#9AD3FF', '#9AD3FF', '#1399E4']);
});

it('selected elements have the colour of texts if the accent is too pale', () => {
  const { accent, text } = makeReadable(themes[0]!.colors);
  expect(accent).toBe(text);
});
