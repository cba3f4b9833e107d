import { beforeEach, describe, expect, it } from 'vitest';
import { ColorModes } from '#/devices/effects/musicSyncSlice';
import { encodeColorDatagram } from './colorDatagram';
import { createAudioWaveform, MusicSyncAudioWave } from './MusicSyncAudioWave';
import { tone } from './testing/tone';

// Music sync turns each short block of sound into a colour for the lamps. The pitch decides the hue, and the loudness
// decides the brightness.

let wave: MusicSyncAudioWave;
beforeEach(() => {
  wave = new MusicSyncAudioWave();
});

/** Plays one block of a tone. The loudness is from 0 to 1. */
function play({ hertz = 1200, loudness = 1, mode = ColorModes.PARTY }) {
  const block = createAudioWaveform(tone(hertz, loudness));
  return wave.update(block, mode);
}

describe('from 0 Hz to the highest pitch, the hue goes', () => {
  const HIGHEST = 6144;
  const DIM = 77; // 30 % of 255, the brightness of the first tone
  const GREEN = [0, DIM, 0];
  const BLUE = [0, 0, DIM];
  const YELLOW = [DIM, DIM, 0];

  it('from red over green and blue back to red in party mode', () => {
    expect(playAndGetRgb((1 / 3) * HIGHEST, ColorModes.PARTY)).toEqual(GREEN);
    expect(playAndGetRgb((2 / 3) * HIGHEST, ColorModes.PARTY)).toEqual(BLUE);
  });

  it('from red over blue, green and yellow back to red in romantic mode', () => {
    expect(playAndGetRgb((1 / 3) * HIGHEST, ColorModes.ROMANTIC)).toEqual(BLUE);
    expect(playAndGetRgb((5 / 6) * HIGHEST, ColorModes.ROMANTIC)).toEqual(YELLOW);
  });

  function playAndGetRgb(hertz: number, mode: ColorModes) {
    const { calculatedColor } = play({ hertz, mode });
    const [first, second, ...rgb] = encodeColorDatagram(calculatedColor);
    expect([first, second]).toEqual([2, 5]); // lamps recognise a colour by these two bytes
    return rgb;
  }
});

describe('the brightness is 30 % for the first tone, and then', () => {
  it('follows the loudness', () => {
    expect(playInTurn([0.1, 0.15, 0.3])).toEqual(['30 %', '45 %', '90 %']);
  });

  it('is at most 100 %', () => {
    expect(playInTurn([0.1, 0.2, 0.4])).toEqual(['30 %', '60 %', '100 %']);
  });

  it('at most doubles from one tone to the next', () => {
    expect(playInTurn([0.1, 0.9])).toEqual(['30 %', '60 %']);
  });

  it('stays at 30 % for tones below 100 Hz', () => {
    expect(playInTurn([0.1, 0.2, 0.4], { hertz: 60 })).toEqual(['30 %', '30 %', '30 %']);
  });

  it('is remembered during silence', () => {
    expect(playInTurn([0.1, 0.2, 0])).toEqual(['30 %', '60 %', '60 %']);
  });

  function playInTurn(loudnesses: number[], { hertz = 1200 } = {}) {
    return loudnesses.map((loudness) => {
      const brightness = play({ hertz, loudness }).hueValue;
      return `${Math.round(brightness * 100)} %`;
    });
  }
});

// Lamps only receive new colours. Silence counts as a colour of its own, whatever the remembered brightness is.
it('a colour is new only if it differs from the one before', () => {
  const SILENT = 0;
  const LOUD = 1;
  expect(hasNewColor(SILENT)).toBe(false); // as before the first sound
  expect(hasNewColor(LOUD)).toBe(true);
  expect(hasNewColor(LOUD)).toBe(false);
  expect(hasNewColor(SILENT)).toBe(true);
  expect(hasNewColor(SILENT)).toBe(false);

  function hasNewColor(loudness: number) {
    return !play({ loudness }).isEqualWithPrev;
  }
});

it('the pitch and the volume of a tone are measured', () => {
  play({ hertz: 1200, loudness: 1 });
  const { maxFrequency, lastMagnitudeValue } = wave.getAudioColor();
  expect(maxFrequency).toBe(1200);
  expect(lastMagnitudeValue).toBeCloseTo(512, 0); // half the number of samples in a block
});

it('silence has no pitch', () => {
  play({ hertz: 1200 });
  expect(play({ loudness: 0 })).toMatchObject({ lowSignal: true, maxFrequency: 0 });
});

it.each([
  ['is silence if the limit for silence is higher', { limit: 513, isSilent: true }],
  ['isn’t silence if the limit is lower', { limit: 511, isSilent: false }],
])('a tone with the volume 512 %s', (_, { limit, isSilent }) => {
  wave.audioStreamSensitivity = limit;
  expect(play({ loudness: 1 }).lowSignal).toBe(isSilent);
});

it('a block of sound that is too short is refused', () => {
  const halfBlock = new Uint8Array(1024);
  expect(() => createAudioWaveform(halfBlock)).toThrow(RangeError);
});
