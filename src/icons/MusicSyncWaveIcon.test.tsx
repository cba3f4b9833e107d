import type { ComponentProps } from 'react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { MusicSyncWaveIcon } from './index';
import { drawIcon } from './testing/drawIcon';

// While music is playing, a wave dances on the screen. Users can choose between a tall wave and a low one.
const TALL = 1;
const LOW = 2;
/** Values of `flip`. */
const STILL = 0;
const DANCING = 1;
/** Values of `colorStep`: how bright the wave is, compared with the colour of the music. */
const AS_BRIGHT = 2;
const BRIGHTER_BY_HALF = 3;
const MUCH_BRIGHTER = 7;
/** What the phone has heard. `hueValue` follows the volume. */
const QUIET_MUSIC = { lastMagnitudeValue: 1, hueValue: 0.1 };
const LOUD_MUSIC = { lastMagnitudeValue: 10, hueValue: 1 };

/** Draws a tall wave that stands still, as bright as the music, unless `props` say otherwise. */
const drawWave = (props: Partial<ComponentProps<typeof MusicSyncWaveIcon>>) =>
  drawIcon(MusicSyncWaveIcon, { displayStyle: TALL, flip: STILL, colorStep: AS_BRIGHT, ...props });

describe('the colour of the wave', () => {
  const darkBlue = { calculatedColor: { red: 0x20, green: 0x40, blue: 0x60 } };
  const notYetKnown = { calculatedColor: { red: -1, green: -1, blue: -1 } };

  it.each([
    ['is that of the music', { selectedColor: darkBlue }, '#204060'],
    ['can be brighter by half', { selectedColor: darkBlue, colorStep: BRIGHTER_BY_HALF }, '#306090'],
    ['is light grey before the music has a colour', { selectedColor: notYetKnown }, '#ddd'],
    ['is grey without music', {}, '#808080'],
    ['is never brighter than white', { colorStep: MUCH_BRIGHTER }, '#ffffff'],
  ])('%s', (_, props, color) => {
    expect(drawWave(props).querySelector('path')!.getAttribute('stroke')).toBe(color);
  });
});

describe('the lines of the wave', () => {
  it.each([
    ['2 pixels wide during quiet music', QUIET_MUSIC, '2'],
    ['5 pixels wide during loud music', LOUD_MUSIC, '5'],
    ['3 pixels wide without music', undefined, '3'],
  ])('are %s', (_, selectedColor, width) => {
    expect(drawWave({ selectedColor }).querySelector('path')!.getAttribute('stroke-width')).toBe(width);
  });
});

it('the drawing of the wave is 215 pixels wide and 150 pixels high', () => {
  const wave = drawWave({});
  expect({ width: wave.getAttribute('width'), height: wave.getAttribute('height') }).toEqual({
    width: '215',
    height: '150',
  });
});

describe('compared with its drawing,', () => {
  it.each([
    ['a tall wave without music is a bit wider, but only half as high', {}, 'scaleX(1.15) scaleY(0.5)'],
    [
      'a tall wave during loud music is twice as wide and a bit higher',
      { selectedColor: LOUD_MUSIC },
      'scaleX(2) scaleY(1.2)',
    ],
    [
      'a low wave during quiet music is a bit wider, but less high',
      { displayStyle: LOW, selectedColor: QUIET_MUSIC },
      'scaleX(1.35) scaleY(0.7)',
    ],
    [
      'a low wave during loud music is much wider, but not higher',
      { displayStyle: LOW, selectedColor: LOUD_MUSIC },
      'scaleX(2.25) scaleY(0.7)',
    ],
  ])('%s', (_, props, transform) => {
    expect(drawWave(props).style.transform).toBe(transform);
  });
});

// The view box is the visible part of the drawing: left, top, width and height. It moves to the left or right to make the wave
// dance. A low wave always dances.
describe('the visible part of the wave', () => {
  it.each([
    ['without music', undefined],
    ['during loud music', LOUD_MUSIC],
  ])('is everything if it is tall and stands still, %s', (_, selectedColor) => {
    expect(drawWave({ selectedColor }).getAttribute('viewBox')).toBe('0 0 215 150');
  });

  it.each([
    ['begin after a gap of 15 pixels', { random: 0, viewBox: '-15 0 215 80' }],
    ['lack its first 135 pixels', { random: 1, viewBox: '135 0 215 80' }],
  ])('is only the upper part of a low wave, which can %s', (_, { random, viewBox }) => {
    vi.spyOn(Math, 'random').mockReturnValue(random);
    onTestFinished(() => void vi.restoreAllMocks());

    expect(drawWave({ displayStyle: LOW, flip: DANCING }).getAttribute('viewBox')).toBe(viewBox);
  });

  it('is another one each time that a dancing wave is drawn', () => {
    const drawDancingWave = () => drawWave({ flip: DANCING }).getAttribute('viewBox');

    expect(new Set([drawDancingWave(), drawDancingWave(), drawDancingWave()]).size).toBe(3);
  });
});
