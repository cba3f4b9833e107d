import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

/**
 * Points on a circle, in percent of the way around it, clockwise from the top. They are next to the ends of the filled parts
 * below: 12.5, 20, 50 and 100 %.
 */
const POINTS = [1, 12, 13, 19, 21, 49, 51, 99];

describe('a progress ring', () => {
  const drawRing = () =>
    drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20, circleFillColor: 'none' });

  it('is filled by its percentage, clockwise from the top', () => {
    expect(findFilledPoints(drawRing(), { radius: 12 })).toEqual([1, 12, 13, 19]);
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part', { amount: 1, filledPoints: [1, 12] }],
    [
      'half of the disc for four parts, even if their number is a text',
      { amount: '4', filledPoints: [1, 12, 13, 19, 21, 49] },
    ],
    ['the whole disc for eight parts', { amount: 8, filledPoints: [1, 12, 13, 19, 21, 49, 51, 99] }],
  ])('fills clockwise from the top: %s', (_, { amount, filledPoints }) => {
    const disc = drawIcon(FoodAmountIcon, { amount, size: 24 });

    expect(findFilledPoints(disc, { radius: 10 })).toEqual(filledPoints); // just inside the edge of the disc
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

/** Returns which of the points on a circle around the centre of an icon are filled. */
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
