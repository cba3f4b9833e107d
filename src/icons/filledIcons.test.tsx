import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

// Both icons are filled clockwise from the top. The tests look at a few points on a circle, in percent of the way around it.

describe('a progress ring', () => {
  const drawRing = () =>
    drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20, circleFillColor: 'none' });

  it('is filled by its percentage', () => {
    expectPoints(drawRing(), { radius: 12, points: { 1: 'filled', 19: 'filled', 21: 'empty', 99: 'empty' } });
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part', { amount: 1, points: { 1: 'filled', 12: 'filled', 13: 'empty' } }],
    ['one half for four parts', { amount: 4, points: { 1: 'filled', 49: 'filled', 51: 'empty' } }],
    [
      'one half for four parts, even if their number is a text',
      { amount: '4', points: { 49: 'filled', 51: 'empty' } },
    ],
    ['the whole disc for eight parts', { amount: 8, points: { 1: 'filled', 50: 'filled', 99: 'filled' } }],
  ])('fills %s', (_, { amount, points }) => {
    const disc = drawIcon(FoodAmountIcon, { amount, size: 24 });

    const justInsideEdge = 10;
    expectPoints(disc, { radius: justInsideEdge, points });
  });

  it.each([
    ['missing', undefined],
    ['more than eight', 9],
    ['not a whole number', 2.5],
  ])('fills nothing if the number of parts is %s', (_, amount) => {
    const disc = drawIcon(FoodAmountIcon, { amount });

    expect(disc.querySelector('path')).toBeNull();
  });
});

/** Compares an icon with what is expected at some points on a circle around its centre. */
function expectPoints(
  icon: SVGSVGElement,
  { radius, points }: { radius: number; points: Record<number, string> },
) {
  const [, filling] = icon.querySelectorAll('circle, path'); // the first shape is the empty ring or disc
  const { left, top, width } = icon.getBoundingClientRect();
  const actualPoints = Object.keys(points).map((percent) => {
    const angle = (Number(percent) / 100) * 2 * Math.PI;
    const x = left + width / 2 + radius * Math.sin(angle);
    const y = top + width / 2 - radius * Math.cos(angle);
    return [percent, document.elementsFromPoint(x, y).includes(filling!) ? 'filled' : 'empty'];
  });
  expect(Object.fromEntries(actualPoints)).toEqual(points);
}
