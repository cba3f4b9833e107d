/*
 * Sends computed sine tones through `createAudioWaveform` and `MusicSyncAudioWave.update`, and
 * checks the colour, brightness and measurements that come out. The wave remembers the previous
 * block, so the order of the `play` calls in a test matters. A new wave before each test keeps one
 * test's sounds out of the next.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ColorModes } from '#/devices/effects/musicSyncSlice';
import { encodeColorDatagram } from './colorDatagram';
import { createAudioWaveform, MusicSyncAudioWave } from './MusicSyncAudioWave';

// Lamps can follow music: its pitch decides their colour, and its volume decides their brightness.

const { PARTY, ROMANTIC } = ColorModes;

let wave: MusicSyncAudioWave;

beforeEach(() => {
  wave = new MusicSyncAudioWave();
});

/** Plays a tone, and returns its colour. The volume is in percent, and 0 is silence. */
function play({ hertz = 1200, volume = 100, mode = PARTY as ColorModes }) {
  // With 1024 samples per block, measured frequencies are 12 Hz apart. So 1200 Hz is hit exactly,
  // as step 100, while 2048 Hz falls between two steps.
  const SAMPLES_PER_SECOND = 12_288;
  const samples = Int16Array.from({ length: 1024 }, (_, sample) => {
    const height = Math.sin((2 * Math.PI * hertz * sample) / SAMPLES_PER_SECOND);
    return Math.round((volume / 100) * height * 32_767);
  });
  return wave.update(createAudioWaveform(new Uint8Array(samples.buffer)), mode);
}

// In the message to lamps, the colour follows after the bytes 2 and 5.
it.each([
  ['in party mode, a tone of 2048 Hz is green', { mode: PARTY, hertz: 2048, message: [2, 5, 0, 77, 0] }],
  ['in party mode, a tone of 4096 Hz is blue', { mode: PARTY, hertz: 4096, message: [2, 5, 0, 0, 77] }],
  ['in romantic mode, a tone of 2048 Hz is blue', { mode: ROMANTIC, hertz: 2048, message: [2, 5, 0, 0, 77] }],
  [
    'in romantic mode, a tone of 5120 Hz is yellow',
    { mode: ROMANTIC, hertz: 5120, message: [2, 5, 77, 77, 0] },
  ],
])('%s', (_, { mode, hertz, message }) => {
  // The first tone has a brightness of 0.3, and 0.3 × 255 = 76.5 is sent as 77. In party mode,
  // 2048 Hz is a third of the 6144 Hz that can be measured, so the hue is about 120, which is
  // green.
  expect([...encodeColorDatagram(play({ mode, hertz }).calculatedColor)]).toEqual(message);
});

// The brightness is from 0 to 1, and called `hueValue`.
describe('the brightness', () => {
  it('is 30 % for the first tone, and then follows the volume', () => {
    expect(play({ volume: 10 }).hueValue).toBeCloseTo(0.3);
    // Half as loud again turns 0.3 into 0.45, and twice as loud then gives 0.9. A step of 0.1 or
    // less would leave the brightness as it was.
    expect(play({ volume: 15 }).hueValue).toBeCloseTo(0.45);
    expect(play({ volume: 30 }).hueValue).toBeCloseTo(0.9);
  });

  it('at most doubles from one tone to the next', () => {
    expect(play({ volume: 10 }).hueValue).toBeCloseTo(0.3);
    // Nine times as loud, but the growth is limited to 100 %, so 0.3 becomes 0.6.
    expect(play({ volume: 90 }).hueValue).toBeCloseTo(0.6);
  });

  it('is at most 100 %', () => {
    expect(play({ volume: 10 }).hueValue).toBeCloseTo(0.3);
    expect(play({ volume: 20 }).hueValue).toBeCloseTo(0.6);
    // Doubling 0.6 would give 1.2, which is cut to exactly 1.
    expect(play({ volume: 40 }).hueValue).toBe(1);
  });

  it('stays at 30 % for tones below 100 Hz', () => {
    expect(play({ hertz: 60, volume: 10 }).hueValue).toBeCloseTo(0.3);
    // At a higher pitch, the doubled volume would give 0.6 here.
    expect(play({ hertz: 60, volume: 20 }).hueValue).toBeCloseTo(0.3);
    expect(play({ hertz: 60, volume: 40 }).hueValue).toBeCloseTo(0.3);
  });

  it('stays the same during silence', () => {
    expect(play({ volume: 10 }).hueValue).toBeCloseTo(0.3);
    expect(play({ volume: 20 }).hueValue).toBeCloseTo(0.6);
    // Only the brightness outlasts silence; the remembered volume goes back to 0.
    expect(play({ volume: 0 }).hueValue).toBeCloseTo(0.6);
  });
});

it('the colour is new only when the sound changes', () => {
  // Reads the flag at once, because `update` returns the same object each time and overwrites it
  // with the next block.
  const playAndCompare = (volume: number) => ({ volume, isNew: !play({ volume }).isEqualWithPrev });

  expect([0, 100, 100, 0, 0].map(playAndCompare)).toEqual([
    { volume: 0, isNew: false }, // it was silent before, too
    { volume: 100, isNew: true },
    { volume: 100, isNew: false },
    { volume: 0, isNew: true },
    { volume: 0, isNew: false },
  ]);
});

describe('the phone', () => {
  it('measures the pitch and the volume of a tone', () => {
    const { maxFrequency, lastMagnitudeValue, lowSignal } = play({ hertz: 1200, volume: 100 });
    expect({ maxFrequency, lowSignal }).toEqual({ maxFrequency: 1200, lowSignal: false });
    // A full sine wave measures half the number of samples, 1024 / 2. The result is slightly
    // lower, since 32,767 is divided by 32,768.
    expect(lastMagnitudeValue).toBeCloseTo(512, 0); // the highest volume
  });

  it('measures neither during silence', () => {
    play({ hertz: 1200, volume: 100 });
    expect(play({ volume: 0 })).toMatchObject({ maxFrequency: 0, lastMagnitudeValue: 0, lowSignal: true });
  });

  it('hears a tone only if it is louder than the limit for silence', () => {
    wave.audioStreamSensitivity = 511;
    expect(play({ volume: 100 }).lowSignal).toBe(false); // its measured volume is 512

    wave.audioStreamSensitivity = 513;
    expect(play({ volume: 100 }).lowSignal).toBe(true);
  });
});

it('a block of sound that is too short is refused', () => {
  // These bytes hold 512 samples, but a block needs 1024.
  const halfBlock = new Uint8Array(1024);
  expect(() => createAudioWaveform(halfBlock)).toThrow(RangeError);
});
