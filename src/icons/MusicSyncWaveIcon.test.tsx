import type { ComponentProps } from 'react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { MusicSyncWaveIcon } from './index';
import { drawIcon } from './testing/drawIcon';

// While music is playing, a wave dances on the screen. Users can choose between a tall wave and a low one.
const TALL = 1;
const LOW = 2;
const QUIET_MUSIC = { lastMagnitudeValue: 1, hueValue: 0.1 };
const LOUD_MUSIC = { lastMagnitudeValue: 10, hueValue: 1 };

/** Draws a tall wave that stands still, in exactly the colour of the music, unless `props` say otherwise. */
const drawWave = (props: Partial<ComponentProps<typeof MusicSyncWaveIcon>>) =>
  drawIcon(MusicSyncWaveIcon, { displayStyle: TALL, flip: 0, colorStep: 2, ...props });

describe('the colour of the wave', () => {
  const darkBlue = { calculatedColor: { red: 0x20, green: 0x40, blue: 0x60 } };
  const notYetKnown = { calculatedColor: { red: -1, green: -1, blue: -1 } };

  // With `colorStep` 2, the wave is as bright as the colour of the music. With 3, it is brighter by half.
  it.each([
    ['is that of the music', { props: { selectedColor: darkBlue, colorStep: 2 }, color: '#204060' }],
    ['can be brighter by half', { props: { selectedColor: darkBlue, colorStep: 3 }, color: '#306090' }],
    ['is light grey before the music has a colour', { props: { selectedColor: notYetKnown }, color: '#ddd' }],
    ['is grey without music', { props: {}, color: '#808080' }],
    ['is never brighter than white', { props: { colorStep: 7 }, color: '#ffffff' }],
  ])('%s', (_, { props, color }) => {
    expect(drawWave(props).querySelector('path')!.getAttribute('stroke')).toBe(color);
  });
});

describe('the lines of the wave', () => {
  it.each([
    ['2 pixels wide during quiet music', { selectedColor: QUIET_MUSIC, width: '2' }],
    ['5 pixels wide during loud music', { selectedColor: LOUD_MUSIC, width: '5' }],
    ['3 pixels wide without music', { selectedColor: undefined, width: '3' }],
  ])('are %s', (_, { selectedColor, width }) => {
    expect(drawWave({ selectedColor }).querySelector('path')!.getAttribute('stroke-width')).toBe(width);
  });
});

// The app stretches the drawing of the wave, which is 215 × 150 pixels large. Loud music stretches it more.
describe('the size in pixels of', () => {
  it.each([
    ['a tall wave without music', { displayStyle: TALL, size: '247 × 75' }],
    ['a tall wave during loud music', { displayStyle: TALL, selectedColor: LOUD_MUSIC, size: '430 × 180' }],
    ['a low wave during quiet music', { displayStyle: LOW, selectedColor: QUIET_MUSIC, size: '290 × 105' }],
    ['a low wave during loud music', { displayStyle: LOW, selectedColor: LOUD_MUSIC, size: '484 × 105' }],
  ])('%s', (_, { size, ...props }) => {
    const { width, height } = drawWave(props).getBoundingClientRect();

    expect(`${Math.round(width)} × ${Math.round(height)}`).toBe(size);
  });
});

// The view box is the visible part of the drawing: left, top, width and height.
describe('the visible part of the wave', () => {
  it('is everything if the wave is tall and stands still', () => {
    expect(drawWave({ displayStyle: TALL, flip: 0 }).getAttribute('viewBox')).toBe('0 0 215 150');
  });

  it.each([
    ['15 pixels to the right', { random: 0, viewBox: '-15 0 215 80' }],
    ['135 of its 215 pixels to the left', { random: 1, viewBox: '135 0 215 80' }],
  ])('is the upper part of a low wave, which dances at most %s', (_, { random, viewBox }) => {
    vi.spyOn(Math, 'random').mockReturnValue(random);
    onTestFinished(() => void vi.restoreAllMocks());

    expect(drawWave({ displayStyle: LOW, flip: 1 }).getAttribute('viewBox')).toBe(viewBox);
  });

  it.each([
    ['left', 1],
    ['right', -1],
  ])('changes whenever a wave that dances to the %s is drawn again', (_, flip) => {
    const drawDancingWave = () => drawWave({ flip }).getAttribute('viewBox');

    expect(new Set([drawDancingWave(), drawDancingWave(), drawDancingWave()]).size).toBe(3);
  });
});
