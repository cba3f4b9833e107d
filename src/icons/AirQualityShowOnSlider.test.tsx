import { describe, expect, it } from 'vitest';
import { AirQualityShowOnSlider } from './index';
import { drawIcon } from './testing/drawIcon';

// The air quality outdoors is a number from 0 to 200. The app marks it on a scale, which is 300 pixels wide here.
describe('the mark on the scale of the air quality', () => {
  it.each([
    ['ends in the middle for 100', { airQuality: 100, left: 142, right: 150 }],
    ['is at the right end for 200', { airQuality: 200, left: 292, right: 300 }],
    ['is at the right end for higher numbers, too', { airQuality: 350, left: 292, right: 300 }],
    ['is at the left end for negative numbers', { airQuality: -20, left: 0, right: 8 }],
  ])('%s', (_, { airQuality, left, right }) => {
    expect(drawMark(airQuality)).toEqual({ left, right });
  });

  it('is missing if the air quality is unknown', () => {
    expect(drawMark(undefined)).toBe('missing');
    expect(drawMark(Number.NaN)).toBe('missing');
  });
});

/** Draws the scale, and returns where its mark begins and ends. */
function drawMark(airQuality: number | undefined) {
  const scale = drawIcon(AirQualityShowOnSlider, { width: 300, aqi: airQuality });
  const [, mark] = scale.querySelectorAll('rect'); // the first rectangle is the scale itself
  if (!mark) return 'missing';
  const { x, width } = mark.getBBox();
  return { left: x, right: x + width };
}
