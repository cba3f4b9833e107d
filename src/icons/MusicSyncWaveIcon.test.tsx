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
/** Value of `colorStep`: the wave has exactly the colour of the music. */
const AS_BRIGHT = 2;

/** Draws a tall wave that stands still, as bright as the music, unless `props` say otherwise. */
const drawWave = (props: Partial<ComponentProps<typeof MusicSyncWaveIcon>>) =>
  drawIcon(MusicSyncWaveIcon, { displayStyle: TALL, flip: STILL, colorStep: AS_BRIGHT, ...props });

describe('the colour of the wave', () => {
  const darkBlue = { calculatedColor: { red: 0x20, green: 0x40, blue: 0x60 } };
  const notYetKnown = { calculatedColor: { red: -1, green: -1, blue: -1 } };
  const BRIGHTER_BY_HALF = 3;
  const MUCH_BRIGHTER = 7;

  it.each([
    ['is that of the music', { props: { selectedColor: darkBlue }, color: '#204060' }],
    [
      'can be brighter by half',
      { props: { selectedColor: darkBlue, colorStep: BRIGHTER_BY_HALF }, color: '#306090' },
    ],
    ['is light grey before the music has a colour', { props: { selectedColor: notYetKnown }, color: '#ddd' }],
    ['is grey without music', { props: {}, color: '#808080' }],
    ['is never brighter than white', { props: { colorStep: MUCH_BRIGHTER }, color: '#ffffff' }],
  ])('%s', (_, { props, color }) => {
    expect(drawWave(props).querySelector('path')!.getAttribute('stroke')).toBe(color);
  });
});

/** What the phone has heard. `hueValue` follows the volume. */
const QUIET_MUSIC = { lastMagnitudeValue: 1, hueValue: 0.1 };
const LOUD_MUSIC = { lastMagnitudeValue: 10, hueValue: 1 };

describe('the lines of the wave', () => {
  it.each([
    ['2 pixels wide during quiet music', { selectedColor: QUIET_MUSIC, width: '2' }],
    ['5 pixels wide during loud music', { selectedColor: LOUD_MUSIC, width: '5' }],
    ['3 pixels wide without music', { selectedColor: undefined, width: '3' }],
  ])('are %s', (_, { selectedColor, width }) => {
    expect(drawWave({ selectedColor }).querySelector('path')!.getAttribute('stroke-width')).toBe(width);
  });
});

// The drawing is 215 × 150 pixels large. The app stretches it, and the volume of the music decides how much.
describe('the size of the wave in pixels', () => {
  it.each([
    ['a tall wave without music', { props: {}, size: { width: 247, height: 75 } }],
    [
      'a tall wave during loud music',
      { props: { selectedColor: LOUD_MUSIC }, size: { width: 430, height: 180 } },
    ],
    [
      'a low wave during quiet music',
      { props: { displayStyle: LOW, selectedColor: QUIET_MUSIC }, size: { width: 290, height: 105 } },
    ],
    [
      'a low wave during loud music, which only makes it wider',
      { props: { displayStyle: LOW, selectedColor: LOUD_MUSIC }, size: { width: 484, height: 105 } },
    ],
  ])('%s', (_, { props, size }) => {
    const { width, height } = drawWave(props).getBoundingClientRect();

    expect({ width: Math.round(width), height: Math.round(height) }).toEqual(size);
  });
});

// The view box is the visible part of the drawing: left, top, width and height. It moves to the left or right to make the wave
// dance. A low wave always dances.
describe('the visible part of the wave', () => {
  it('is everything if the wave is tall and stands still', () => {
    expect(drawWave({ flip: STILL }).getAttribute('viewBox')).toBe('0 0 215 150');
  });

  it.each([
    ['15 pixels to the right', { random: 0, viewBox: '-15 0 215 80' }],
    ['135 of its 215 pixels to the left', { random: 1, viewBox: '135 0 215 80' }],
  ])('is the upper part of a low wave, which moves at most %s', (_, { random, viewBox }) => {
    vi.spyOn(Math, 'random').mockReturnValue(random);
    onTestFinished(() => void vi.restoreAllMocks());

    expect(drawWave({ displayStyle: LOW, flip: DANCING }).getAttribute('viewBox')).toBe(viewBox);
  });

  it('is another one each time that a dancing wave is drawn', () => {
    const drawDancingWave = () => drawWave({ flip: DANCING }).getAttribute('viewBox');

    expect(new Set([drawDancingWave(), drawDancingWave(), drawDancingWave()]).size).toBe(3);
  });
});
