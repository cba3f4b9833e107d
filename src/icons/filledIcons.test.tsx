import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';
import { findFilledEighths } from './testing/findFilledEighths';
import { findFilledPercent } from './testing/findFilledPercent';

describe('a progress ring', () => {
  const drawRing = () => drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20 });

  it('is filled by its percentage, clockwise from the top', () => {
    expect(findFilledPercent(drawRing())).toEqual({ from: 0, to: 20 });
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part, even in a large icon', { amount: 1, size: 24 }, [1]],
    ['half of the disc for four parts, even if their number is a text', { amount: '4' }, [1, 2, 3, 4]],
    ['the whole disc for eight parts', { amount: 8 }, [1, 2, 3, 4, 5, 6, 7, 8]],
  ])('fills clockwise from the top: %s', (_, portion, filledEighths) => {
    const disc = drawIcon(FoodAmountIcon, portion);

    expect(findFilledEighths(disc)).toEqual(filledEighths);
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
