import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

describe('a progress ring', () => {
  const drawRing = () =>
    drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20, circleFillColor: 'none' });

  it('is filled by its percentage, clockwise from the top', () => {
    expect(findFilledPercents(drawRing())).toEqual([1, 12, 13, 19]);
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part, even in a large icon', { amount: 1, size: 24 }, [1, 12]],
    [
      'half of the disc for four parts, even if their number is a text',
      { amount: '4' },
      [1, 12, 13, 19, 21, 49],
    ],
    ['the whole disc for eight parts', { amount: 8 }, [1, 12, 13, 19, 21, 49, 51, 99]],
  ])('fills clockwise from the top: %s', (_, portion, filledPercents) => {
    expect(findFilledPercents(drawIcon(FoodAmountIcon, portion))).toEqual(filledPercents);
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

/**
 * Returns where a round icon is filled near its edge, in percent of the way around it, clockwise from the top. Only looks
 * just before and after the places where the fillings of these tests end: 12.5, 20, 50 and 100 %.
 */
function findFilledPercents(icon: SVGSVGElement): number[] {
  const [, filling] = icon.querySelectorAll('circle, path'); // the first shape is the empty ring or disc
  const { left, top, width } = icon.getBoundingClientRect();
  const center = width / 2;
  return [1, 12, 13, 19, 21, 49, 51, 99].filter((percent) => {
    const angle = (percent / 100) * 2 * Math.PI;
    const x = left + center + (center - 2) * Math.sin(angle);
    const y = top + center - (center - 2) * Math.cos(angle);
    return document.elementsFromPoint(x, y).includes(filling!);
  });
}
