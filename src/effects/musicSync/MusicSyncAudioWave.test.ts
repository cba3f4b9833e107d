import { beforeEach, describe, expect, it } from 'vitest';
import { createAudioWaveform } from './MusicSyncAudioWave';
import { listenToMusic } from './testing/listenToMusic';

// Lamps can follow music: its pitch decides their colour, and its volume decides their brightness.

let music: ReturnType<typeof listenToMusic>;

beforeEach(() => {
  music = listenToMusic();
});

it.each([
  { mode: 'party', hertz: 2048, color: 'green' },
  { mode: 'party', hertz: 4096, color: 'blue' },
  { mode: 'romantic', hertz: 2048, color: 'blue' },
  { mode: 'romantic', hertz: 5120, color: 'yellow' },
] as const)('in $mode mode, a tone of $hertz Hz is $color', ({ mode, hertz, color }) => {
  expect(music.play({ mode, hertz }).color).toBe(color);
});

describe('the brightness', () => {
  it('is 30 % for the first tone, and then follows the volume', () => {
    expect(music.play({ volume: 10 }).brightness).toBe('30 %');
    expect(music.play({ volume: 15 }).brightness).toBe('45 %');
    expect(music.play({ volume: 30 }).brightness).toBe('90 %');
  });

  it('at most doubles from one tone to the next', () => {
    expect(music.play({ volume: 10 }).brightness).toBe('30 %');
    expect(music.play({ volume: 90 }).brightness).toBe('60 %');
  });

  it('is at most 100 %', () => {
    expect(music.play({ volume: 10 }).brightness).toBe('30 %');
    expect(music.play({ volume: 20 }).brightness).toBe('60 %');
    expect(music.play({ volume: 40 }).brightness).toBe('100 %');
  });

  it('stays at 30 % for tones below 100 Hz', () => {
    expect(music.play({ hertz: 60, volume: 10 }).brightness).toBe('30 %');
    expect(music.play({ hertz: 60, volume: 20 }).brightness).toBe('30 %');
    expect(music.play({ hertz: 60, volume: 40 }).brightness).toBe('30 %');
  });

  it('stays the same during silence', () => {
    expect(music.play({ volume: 10 }).brightness).toBe('30 %');
    expect(music.play({ volume: 20 }).brightness).toBe('60 %');
    expect(music.play({ volume: 0 }).brightness).toBe('60 %');
  });
});

it('the colour is new only when the sound changes', () => {
  expect(music.play({ volume: 0 }).isNewColor).toBe(false); // it was silent before, too
  expect(music.play({ volume: 100 }).isNewColor).toBe(true);
  expect(music.play({ volume: 100 }).isNewColor).toBe(false);
  expect(music.play({ volume: 0 }).isNewColor).toBe(true);
  expect(music.play({ volume: 0 }).isNewColor).toBe(false);
});

describe('the phone', () => {
  it('measures the pitch and the volume of a tone', () => {
    const loudestTone = music.play({ hertz: 1200, volume: 100 });
    expect(loudestTone.measured).toEqual({ hertz: 1200, volume: 512 });
  });

  it('measures neither during silence', () => {
    music.play({ hertz: 1200, volume: 100 });
    const silence = music.play({ volume: 0 });
    expect(silence.isSilence).toBe(true);
    expect(silence.measured).toEqual({ hertz: 0, volume: 0 });
  });

  it('hears a tone only if it is louder than the limit for silence', () => {
    music.ignoreVolumesUpTo(511);
    expect(music.play({ volume: 100 }).isSilence).toBe(false); // its measured volume is 512

    music.ignoreVolumesUpTo(513);
    expect(music.play({ volume: 100 }).isSilence).toBe(true);
  });
});

it('a block of sound that is too short is refused', () => {
  const halfBlock = new Uint8Array(1024);
  expect(() => createAudioWaveform(halfBlock)).toThrow(RangeError);
});
