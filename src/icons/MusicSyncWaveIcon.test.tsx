import { describe, expect, it } from 'vitest';
import { drawWave } from './testing/drawWave';

// While music is playing, a wave dances on the screen. Users can choose between a tall wave and a low one.

describe('the colour of the wave', () => {
  it.each([
    ['is that of the music', { music: { color: '#204060' }, brightness: 1, expected: '#204060' }],
    ['can be brighter by half', { music: { color: '#204060' }, brightness: 1.5, expected: '#306090' }],
    [
      'is light grey before the music has a colour',
      { music: { color: 'not yet known' }, brightness: 1, expected: '#ddd' },
    ],
    ['is grey without music', { music: undefined, brightness: 1, expected: '#808080' }],
    ['is never brighter than white', { music: undefined, brightness: 3.5, expected: '#ffffff' }],
  ])('%s', (_, { music, brightness, expected }) => {
    expect(drawWave({ music, brightness }).color).toBe(expected);
  });
});

describe('the lines of the wave', () => {
  it.each([
    ['2 pixels wide during quiet music', { music: { volume: 0.1 }, lineWidth: 2 }],
    ['5 pixels wide during loud music', { music: { volume: 1 }, lineWidth: 5 }],
    ['3 pixels wide without music', { music: undefined, lineWidth: 3 }],
  ])('are %s', (_, { music, lineWidth }) => {
    expect(drawWave({ music }).lineWidth).toBe(lineWidth);
  });
});

// The size is compared with the original drawing.
describe('a tall wave', () => {
  it('is a bit wider than its drawing, but only half as high, without music', () => {
    const wave = drawWave({ style: 'tall', music: undefined });

    expect(wave.size).toEqual({ width: '115 %', height: '50 %' });
  });

  it('is twice as wide as its drawing, and a bit higher, during loud music', () => {
    const wave = drawWave({ style: 'tall', music: { volume: 1 } });

    expect(wave.size).toEqual({ width: '200 %', height: '120 %' });
  });
});

describe('a low wave', () => {
  it('grows only in width if the music becomes louder', () => {
    const quietWave = drawWave({ style: 'low', music: { volume: 0.25 } });
    const loudWave = drawWave({ style: 'low', music: { volume: 1 } });

    expect(quietWave.size).toEqual({ width: '150 %', height: '70 %' });
    expect(loudWave.size).toEqual({ width: '225 %', height: '70 %' });
  });
});

// The wave is drawn in a frame, which hides everything outside. A dancing wave moves to the left or right in its frame.
describe('a wave that stands still', () => {
  it.each([
    ['without music', undefined],
    ['during loud music', { volume: 1 }],
  ])('is completely visible if it is tall, %s', (_, music) => {
    const wave = drawWave({ style: 'tall', music, isDancing: false });

    expect(wave.hiddenPart).toEqual({ left: '0 of 215 pixels', bottom: '0 of 150 pixels' });
  });

  it('is almost completely hidden if it is low, because only dancing moves it into its frame', () => {
    const wave = drawWave({ style: 'low', music: { volume: 0.1 }, isDancing: false });

    expect(wave.hiddenPart).toEqual({ left: '200 of 215 pixels', bottom: '70 of 150 pixels' });
  });
});

it('a dancing wave moves each time it is drawn', () => {
  const first = drawWave({ isDancing: true }).hiddenPart.left;
  const second = drawWave({ isDancing: true }).hiddenPart.left;
  const third = drawWave({ isDancing: true }).hiddenPart.left;

  expect(new Set([first, second, third]).size).toBe(3);
});
