import type { ComponentProps } from 'react';
import { describe, expect, it } from 'vitest';
import {
  AirQualityShowOnSlider,
  CircularProgress,
  FoodAmountIcon,
  MusicSyncBack,
  MusicSyncWaveIcon,
} from './index';
import { drawIcon } from './testing/drawIcon';

describe('the scale of the outdoor air quality, from 0 to 200', () => {
  const SCALE_WIDTH = 300;
  const MARKER_WIDTH = 8;
  const findMarker = (aqi?: number) =>
    drawIcon(AirQualityShowOnSlider, { width: SCALE_WIDTH, aqi }).querySelector(
      `rect[width="${MARKER_WIDTH}"]`,
    );

  it.each([
    ['100 in the middle', { aqi: 100, endOfMarker: 150 }],
    ['200 at the right end', { aqi: 200, endOfMarker: 300 }],
    ['higher values at the right end, too', { aqi: 350, endOfMarker: 300 }],
    ['negative values at the left end', { aqi: -20, endOfMarker: MARKER_WIDTH }],
  ])('marks %s', (_, { aqi, endOfMarker }) => {
    const left = Number(findMarker(aqi)?.getAttribute('x'));

    expect(left + MARKER_WIDTH).toBe(endOfMarker);
  });

  it('has no marker if the value is unknown', () => {
    expect(findMarker(undefined)).toBeNull();
    expect(findMarker(Number.NaN)).toBeNull();
  });
});

describe('a progress ring', () => {
  const drawRing = () => drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20 });

  it('is as large as its circle and the line around it', () => {
    const ring = drawRing();

    const size = String(2 * (12 + 2));
    expect(ring.getAttribute('width')).toBe(size);
    expect(ring.getAttribute('height')).toBe(size);
  });

  it('is filled by its percentage, from the top', () => {
    const progress = drawRing().querySelectorAll('circle')[1]!;

    // The line is a single dash as long as the whole circle. The offset hides the empty part.
    const length = Number(progress.getAttribute('stroke-dasharray'));
    const emptyPart = Number(progress.getAttribute('stroke-dashoffset'));
    expect(emptyPart / length).toBeCloseTo(0.8);
    // SVG starts circles at the right. A quarter turn back, around the centre of the ring, is the top.
    expect(progress.getAttribute('transform')).toBe('rotate(-90 14 14)');
  });
});

/** The icon for an amount of food is a disc that is filled like a pie chart. */
describe('a portion of food', () => {
  it.each([
    ['one eighth', { amount: 1, size: 24 }, [1]],
    ['half of the disc', { amount: '4', size: undefined }, [1, 2, 3, 4]],
    ['the whole disc', { amount: 8, size: undefined }, [1, 2, 3, 4, 5, 6, 7, 8]],
  ])('fills %s, clockwise from the top', (_, portion, expected) => {
    expect(filledEighths(drawIcon(FoodAmountIcon, portion))).toEqual(expected);
  });

  it.each([
    ['missing', undefined],
    ['more than eight eighths', 9],
    ['a fraction of an eighth', 2.5],
  ])('is not drawn if its amount is %s', (_, amount) => {
    expect(drawIcon(FoodAmountIcon, { amount }).querySelector('path')).toBeNull();
  });

  /** Returns which eighths of the disc are filled up to their edges, counted clockwise from the top. */
  function filledEighths(icon: SVGSVGElement): number[] {
    const radius = icon.width.baseVal.value / 2;
    const portion = icon.querySelector('path')!;
    const isFilledAt = (turn: number) => {
      const angle = turn * 2 * Math.PI;
      const [x, y] = [radius + 0.95 * radius * Math.sin(angle), radius - 0.95 * radius * Math.cos(angle)];
      return portion.isPointInFill(new DOMPoint(x, y));
    };
    return [1, 2, 3, 4, 5, 6, 7, 8].filter(
      (eighth) => isFilledAt((eighth - 0.99) / 8) && isFilledAt((eighth - 0.01) / 8),
    );
  }
});

/** The wave moves and grows with the music. It has two styles, between which the user can choose. */
describe('the wave of Music Sync', () => {
  const grey = { red: 85, green: 85, blue: 85 }; // #555555
  const noColorYet = { red: -1, green: -1, blue: -1 };

  // The values of a colour are multiplied by half of `colorStep`.
  it.each([
    [
      'the colour of the music, brightened by half',
      { colorStep: 3, calculatedColor: grey, color: '#7f7f7f' },
    ],
    ['light grey before the first colour', { colorStep: 3, calculatedColor: noColorYet, color: '#ddd' }],
    ['grey while there is no sound', { colorStep: 3, calculatedColor: undefined, color: '#c0c0c0' }],
    ['white with the highest gain', { colorStep: 7, calculatedColor: undefined, color: '#ffffff' }],
  ])('has %s', (_, { colorStep, calculatedColor, color }) => {
    const wave = drawWave({ colorStep, selectedColor: calculatedColor && { calculatedColor } });

    expect(wave.querySelector('path')!.getAttribute('stroke')).toBe(color);
  });

  // The wave is wider, higher and bolder the louder the music is, within limits.

  it('is small while there is no sound', () => {
    expect(measure(drawWave({ selectedColor: undefined }))).toEqual({
      width: '115%',
      height: '50%',
      lineWidth: '3',
      visiblePart: WHOLE_WAVE,
    });
  });

  it('is large and bold while the sound is loud', () => {
    expect(measure(drawWave({ selectedColor: { lastMagnitudeValue: 10, hueValue: 1 } }))).toEqual({
      width: '200%',
      height: '120%',
      lineWidth: '5',
      visiblePart: WHOLE_WAVE,
    });
  });

  it('is a low and wide strip in the second style', () => {
    const quiet = { lastMagnitudeValue: 0, hueValue: 0.1 };
    expect(measure(drawWave({ displayStyle: 2, selectedColor: quiet }))).toEqual({
      width: '135%',
      height: '70%',
      lineWidth: '2',
      visiblePart: '200 0 215 80', // only 80 of the 150 points in height
    });
  });

  it('seems to dance, because each drawing shows another part of it', () => {
    const drawPart = () => drawWave({ flip: -1 }).getAttribute('viewBox');

    expect(new Set([drawPart(), drawPart(), drawPart()]).size).toBe(3);
  });

  /** The drawing has 215 × 150 points. The four numbers are the left and top edge, the width and the height. */
  const WHOLE_WAVE = '0 0 215 150';

  /** Draws a wave in the first style that stands still, unless the props say something else. */
  const drawWave = (props: Partial<ComponentProps<typeof MusicSyncWaveIcon>>) =>
    drawIcon(MusicSyncWaveIcon, { flip: 0, colorStep: 3, displayStyle: 1, ...props });

  /** Returns the size of a wave as a percentage of its drawing, and other details. */
  function measure(wave: SVGSVGElement) {
    const { width, height } = wave.getBoundingClientRect();
    return {
      width: `${Math.round((width / 215) * 100)}%`,
      height: `${Math.round((height / 150) * 100)}%`,
      lineWidth: wave.querySelector('path')!.getAttribute('stroke-width'),
      visiblePart: wave.getAttribute('viewBox'),
    };
  }
});

describe('the brand’s name behind the wave', () => {
  it.each([
    ['fills its canvas while Music Sync is running', true, { left: 0, width: 280, height: 64 }],
    ['is half as large and centred while it isn’t running', false, { left: 70, width: 140, height: 32 }],
  ])('%s', (_, active, expected) => {
    const canvas = drawIcon(MusicSyncBack, { active, iconColor: '#000' });

    const name = canvas.querySelector('path')!.getBoundingClientRect();
    expect({
      left: Math.round(name.left - canvas.getBoundingClientRect().left),
      width: Math.round(name.width),
      height: Math.round(name.height),
    }).toEqual(expected);
  });
});
