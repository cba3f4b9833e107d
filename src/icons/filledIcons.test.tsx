import { describe, expect, it } from 'vitest';
import { CircularProgress, FoodAmountIcon } from './index';
import { drawIcon } from './testing/drawIcon';

describe('a progress ring', () => {
  const drawRing = () =>
    drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20, circleFillColor: 'none' });

  it('is filled by its percentage, clockwise from the top', () => {
    expect(findFilledPart(drawRing(), { radius: 12 })).toBe('0 % to 20 %');
  });

  it('is as large as its circle and the line around it', () => {
    const { width, height } = drawRing().getBoundingClientRect();

    expect({ width, height }).toEqual({ width: 28, height: 28 }); // 12 + 2 on each side of the centre
  });
});

// The icon for a portion of food is a disc that is filled like a pie chart. A portion consists of up to eight parts.
describe('the icon for a portion of food', () => {
  it.each([
    ['one eighth for one part', 1, '0 % to 12.5 %'],
    ['half of the disc for four parts, even if their number is a text', '4', '0 % to 50 %'],
    ['the whole disc for eight parts', 8, '0 % to 100 %'],
  ])('fills clockwise from the top: %s', (_, amount, filledPart) => {
    const disc = drawIcon(FoodAmountIcon, { amount, size: 24 });

    expect(findFilledPart(disc, { radius: 10 })).toBe(filledPart); // just inside the edge of the disc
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
 * Follows a circle around the centre of an icon, clockwise from the top. Returns which part of the circle is filled, such as
 * "0 % to 25 %" for the first quarter.
 */
function findFilledPart(icon: SVGSVGElement, { radius }: { radius: number }): string {
  const [, filling] = icon.querySelectorAll('circle, path'); // the first shape is the empty ring or disc
  const { left, top, width } = icon.getBoundingClientRect();
  const center = width / 2;
  const isFilled = (percent: number) => {
    if (percent < 0 || percent > 100) return false;
    const angle = (percent / 100) * 2 * Math.PI;
    const x = left + center + radius * Math.sin(angle);
    const y = top + center - radius * Math.cos(angle);
    return document.elementsFromPoint(x, y).includes(filling!);
  };
  const ends: string[] = [];
  for (let percent = 0; percent <= 100; percent += 0.5)
    if (isFilled(percent - 0.25) !== isFilled(percent + 0.25)) ends.push(`${percent} %`);
  return ends.join(' to ');
}
