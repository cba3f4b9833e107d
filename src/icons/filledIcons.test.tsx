import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

describe('a progress ring', () => {
  const RADIUS = 12;
  const drawRing = () => drawIcon(CircularProgress, { radius: RADIUS, strokeWidth: 2, percentage: 20 });

  it('is filled by its percentage, clockwise from the top', () => {
    const ring = drawRing();
    const center = ring.width.baseVal.value / 2;
    const [, filling] = ring.querySelectorAll('circle'); // the first circle is the empty ring
    const toCircle = filling!.getCTM()!.inverse();
    const isFilledAt = (percent: number) =>
      filling!.isPointInStroke(pointOnCircle(percent / 100, center, RADIUS).matrixTransform(toCircle));

    expect([0.5, 10, 19.5, 20.5, 50, 99.5].filter(isFilledAt)).toEqual([0.5, 10, 19.5]);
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
    const filling = disc.querySelector('path')!;
    const radius = disc.width.baseVal.value / 2;
    const isFilledAt = (turn: number) => filling.isPointInFill(pointOnCircle(turn, radius, 0.95 * radius));
    const isFilled = (eighth: number) => isFilledAt((eighth - 0.99) / 8) && isFilledAt((eighth - 0.01) / 8);

    expect([1, 2, 3, 4, 5, 6, 7, 8].filter(isFilled)).toEqual(filledEighths);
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

/** Returns a point on a circle. `turn` is its way clockwise from the top, from 0 to 1. */
function pointOnCircle(turn: number, center: number, radius: number): DOMPoint {
  const angle = turn * 2 * Math.PI;
  return new DOMPoint(center + radius * Math.sin(angle), center - radius * Math.cos(angle));
}
