import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

describe('a progress ring', () => {
  const drawRing = () =>
    drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20, circleFillColor: 'none' });

  it('is filled by its percentage, clockwise from the top', () => {
    const ring = drawRing();

    expect([0.5, 10, 19.5, 20.5, 50, 99.5].filter((percent) => isFilledAt(percent, ring))).toEqual([
      0.5, 10, 19.5,
    ]);
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part, even in a large icon', { amount: 1, size: 24 }, [0.5, 12]],
    [
      'half of the disc for four parts, even if their number is a text',
      { amount: '4' },
      [0.5, 12, 13, 37, 49.5],
    ],
    ['the whole disc for eight parts', { amount: 8 }, [0.5, 12, 13, 37, 49.5, 50.5, 75, 99.5]],
  ])('fills clockwise from the top: %s', (_, portion, filledPercents) => {
    const disc = drawIcon(FoodAmountIcon, portion);

    const percents = [0.5, 12, 13, 37, 49.5, 50.5, 75, 99.5];
    expect(percents.filter((percent) => isFilledAt(percent, disc))).toEqual(filledPercents);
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

/** Returns whether a round icon is filled near its edge, after this part of the way around it, clockwise from the top. */
function isFilledAt(percent: number, icon: SVGSVGElement): boolean {
  const [, filling] = icon.querySelectorAll('circle, path'); // the first shape is the empty ring or disc
  const { left, top, width } = icon.getBoundingClientRect();
  const center = width / 2;
  const distance = center - 2;
  const angle = (percent / 100) * 2 * Math.PI;
  const x = left + center + distance * Math.sin(angle);
  const y = top + center - distance * Math.cos(angle);
  return document.elementsFromPoint(x, y).includes(filling!);
}
