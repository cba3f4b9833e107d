import { describe, expect, it } from 'vitest';
import {
  AirQualityShowOnSlider,
  CircularProgress,
  FoodAmountIcon,
  MusicSyncBack,
  MusicSyncWaveIcon,
} from './index';
import { drawIcon } from './testing/drawIcon';

describe('the scale of the outdoor air quality', () => {
  const positionOfMarker = (aqi?: number) =>
    drawIcon(AirQualityShowOnSlider, { width: 300, aqi }).querySelector('rect[width="8"]')?.getAttribute('x');

  it.each([
    { airQuality: -20, position: '0' },
    { airQuality: 100, position: '142' },
    { airQuality: 200, position: '292' },
    { airQuality: 350, position: '292' },
  ])('marks the value $airQuality at $position of 300 points', ({ airQuality, position }) => {
    expect(positionOfMarker(airQuality)).toBe(position);
  });

  it('has no marker if the value is unknown', () => {
    expect(positionOfMarker(undefined)).toBeUndefined();
    expect(positionOfMarker(Number.NaN)).toBeUndefined();
  });
});

describe('a progress ring', () => {
  const drawRing = () => drawIcon(CircularProgress, { radius: 12, strokeWidth: 2, percentage: 20 });

  it('is as large as its circle and the line around it', () => {
    const ring = drawRing();
    expect(ring.getAttribute('width')).toBe('28');
    expect(ring.getAttribute('height')).toBe('28');
  });

  it('is filled by its percentage, from the top', () => {
    const progress = drawRing().querySelectorAll('circle')[1]!;
    const length = Number(progress.getAttribute('stroke-dasharray'));
    const emptyPart = Number(progress.getAttribute('stroke-dashoffset'));
    expect(emptyPart / length).toBeCloseTo(0.8);
    expect(progress.getAttribute('transform')).toBe('rotate(-90 14 14)');
  });
});

describe('a portion of food', () => {
  const sectorOf = (props: { amount?: number | string; size?: number }) =>
    drawIcon(FoodAmountIcon, props).querySelector('path')?.getAttribute('d');

  it.each([
    ['an eighth', { amount: 1, size: 24 }, 'M12 0A12 12 0 0 1 20.486 3.514L12 12Z'],
    ['four eighths', { amount: '4' }, 'M6 0A6 6 0 1 1 6 12L6 6Z'],
    ['a full disc', { amount: 8 }, 'M6 0A6 6 0 1 1 5.999 0'],
  ])('is drawn as %s', (_, props, sector) => {
    expect(sectorOf(props)).toBe(sector);
  });

  it('is not drawn if its amount is missing or impossible', () => {
    expect(sectorOf({})).toBeUndefined();
    expect(sectorOf({ amount: 9 })).toBeUndefined();
    expect(sectorOf({ amount: 2.5 })).toBeUndefined();
  });
});

describe('the wave of Music Sync', () => {
  const noColorYet = { red: -1, green: -1, blue: -1 };

  it.each([
    [
      'grey while there is no sound',
      { displayStyle: 1, colorStep: 3 },
      { color: '#c0c0c0', lineWidth: '3', scaleX: 1.15, scaleY: 0.5, viewBox: '0 0 215 150' },
    ],
    [
      'white with the highest colour gain',
      { displayStyle: 1, colorStep: 7 },
      { color: '#ffffff', lineWidth: '3', scaleX: 1.15, scaleY: 0.5, viewBox: '0 0 215 150' },
    ],
    [
      'large and bold while the sound is loud',
      {
        displayStyle: 1,
        colorStep: 3,
        selectedColor: { calculatedColor: noColorYet, lastMagnitudeValue: 10, hueValue: 1 },
      },
      { color: '#ddd', lineWidth: '5', scaleX: 2, scaleY: 1.2, viewBox: '0 0 215 150' },
    ],
    [
      'low and wide in the second style',
      {
        displayStyle: 2,
        colorStep: 3,
        selectedColor: {
          calculatedColor: { red: 85, green: 85, blue: 85 },
          lastMagnitudeValue: 0,
          hueValue: 0.1,
        },
      },
      { color: '#7f7f7f', lineWidth: '2', scaleX: 1.35, scaleY: 0.7, viewBox: '200 0 215 80' },
    ],
  ])('is %s', (_, props, expected) => {
    const wave = drawIcon(MusicSyncWaveIcon, { flip: 0, ...props });

    const line = wave.querySelector('path')!;
    const { width, height } = wave.getBoundingClientRect();
    expect({
      color: line.getAttribute('stroke'),
      lineWidth: line.getAttribute('stroke-width'),
      scaleX: width / 215,
      scaleY: height / 150,
      viewBox: wave.getAttribute('viewBox'),
    }).toEqual({
      ...expected,
      scaleX: expect.closeTo(expected.scaleX),
      scaleY: expect.closeTo(expected.scaleY),
    });
  });

  it('jumps at each render if it has a direction', () => {
    const drawWave = () => drawIcon(MusicSyncWaveIcon, { flip: -1, colorStep: 3, displayStyle: 1 });

    const positions = [drawWave(), drawWave(), drawWave()].map((wave) => wave.getAttribute('viewBox'));
    expect(new Set(positions).size).toBe(3);
  });
});

describe('the brand’s name behind the wave', () => {
  it.each([
    ['fills its canvas while Music Sync is running', true, { left: 0, width: 280, height: 64 }],
    ['is half as large and centred otherwise', false, { left: 70, width: 140, height: 32 }],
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
