import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

/** Points on a circle, in percent of the way around it, clockwise from the top. */
const POINTS = [1, 10, 12, 13, 19, 21, 25, 49, 51, 75, 99];

describe('a progress ring', () => {
  const drawRing = () =>
    drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20, circleFillColor: 'none' });

  it('is filled by its percentage, clockwise from the top', () => {
    expect(findFilledPoints(drawRing(), { radius: 12 })).toEqual([1, 10, 12, 13, 19]);
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part', { amount: 1, filled: [1, 10, 12] }],
    ['half of it for four parts, even as a text', { amount: '4', filled: [1, 10, 12, 13, 19, 21, 25, 49] }],
    ['the whole disc for eight parts', { amount: 8, filled: POINTS }],
  ])('fills clockwise from the top: %s', (_, { amount, filled }) => {
    const disc = drawIcon(FoodAmountIcon, { amount, size: 24 });

    const justInsideEdge = 10;
    expect(findFilledPoints(disc, { radius: justInsideEdge })).toEqual(filled);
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

/** Returns which of the points are filled on a circle around the centre of an icon. */
function findFilledPoints(icon: SVGSVGElement, { radius }: { radius: number }): number[] {
  const [, filling] = icon.querySelectorAll('circle, path'); // the first shape is the empty ring or disc
  const { left, top, width } = icon.getBoundingClientRect();
  return POINTS.filter((percent) => {
    const angle = (percent / 100) * 2 * Math.PI;
    const x = left + width / 2 + radius * Math.sin(angle);
    const y = top + width / 2 - radius * Math.cos(angle);
    return document.elementsFromPoint(x, y).includes(filling!);
  });
}
