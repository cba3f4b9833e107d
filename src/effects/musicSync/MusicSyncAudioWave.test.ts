import { beforeEach, describe, expect, it } from 'vitest';
import { ColorModes } from '#/devices/effects/musicSyncSlice';
import { encodeColorDatagram } from './colorDatagram';
import { createAudioWaveform, MusicSyncAudioWave } from './MusicSyncAudioWave';
import { tone } from './testing/tone';

/*
 * Music sync turns each short block of sound into a colour for the lamps. The pitch decides the hue, and the loudness
 * decides the brightness.
 */

const { PARTY, ROMANTIC } = ColorModes;

let wave: MusicSyncAudioWave;
beforeEach(() => {
  wave = new MusicSyncAudioWave();
});

describe('the colour of a tone', () => {
  // Party mode spreads the pitches from 0 to 6144 Hz around the colour wheel, and romantic mode does so backwards.
  // The first tone always has the lowest brightness, 0.3. So its strongest channel is 77 instead of 255.
  it.each([
    ['1200 Hz is olive green in party mode', { hertz: 1200, mode: PARTY, red: 63, green: 77, blue: 0 }],
    ['3000 Hz is turquoise in party mode', { hertz: 3000, mode: PARTY, red: 0, green: 77, blue: 71 }],
    ['1200 Hz is violet in romantic mode', { hertz: 1200, mode: ROMANTIC, red: 64, green: 0, blue: 77 }],
  ])('follows its pitch: %s', (_, { hertz, mode, red, green, blue }) => {
    const { calculatedColor } = wave.update(createAudioWaveform(tone(hertz)), mode);
    const beginningOfColor = [2, 5]; // lamps recognise a colour by these two bytes
    expect([...encodeColorDatagram(calculatedColor)]).toEqual([...beginningOfColor, red, green, blue]);
  });

  it('gets brighter in proportion to the loudness, from 0.3 up to 1', () => {
    expect(play({ hertz: 1200, loudness: 0.1 }).brightness).toBe(0.3); // as for every first tone
    expect(play({ hertz: 1200, loudness: 0.15 }).brightness).toBeCloseTo(0.45, 2);
    expect(play({ hertz: 1200, loudness: 0.3 }).brightness).toBeCloseTo(0.9, 2);
    expect(play({ hertz: 1200, loudness: 0.6 }).brightness).toBe(1); // the highest brightness
  });

  it('gets at most twice as bright from one block of sound to the next', () => {
    expect(play({ hertz: 1200, loudness: 0.1 }).brightness).toBe(0.3);
    const fourTimesAsLoud = play({ hertz: 1200, loudness: 0.4 });
    expect(fourTimesAsLoud.brightness).toBe(0.6);
  });

  it('keeps the lowest brightness for tones below 100 Hz, however loud', () => {
    expect(play({ hertz: 60, loudness: 0.1 }).brightness).toBe(0.3);
    expect(play({ hertz: 60, loudness: 0.2 }).brightness).toBe(0.3);
    expect(play({ hertz: 60, loudness: 0.4 }).brightness).toBe(0.3);
  });

  // Lamps only receive a colour if it is new.
  it('is new only if it differs from the one before', () => {
    const silence = { hertz: 0, loudness: 0 };
    const loudTone = { hertz: 1200, loudness: 1 };
    expect(play(silence).hasNewColor).toBe(false); // silence has no colour, as before the first sound
    expect(play(loudTone).hasNewColor).toBe(true);
    expect(play(loudTone).hasNewColor).toBe(false);
    expect(play(silence).hasNewColor).toBe(true); // the change from a colour to none counts, too
    expect(play(silence).hasNewColor).toBe(false);
  });
});

/** The volume that is measured for a tone with the loudness 1. It is half the number of samples in a block. */
const FULL_VOLUME = 512;

it('the loudest pitch and its volume are measured', () => {
  expect(play({ hertz: 1200, loudness: 1 }).pitch).toBe(1200);
  expect(wave.getAudioColor().lastMagnitudeValue).toBeCloseTo(FULL_VOLUME, 0);
});

describe('silence', () => {
  // The next tone gets brighter or darker from there.
  it('has no pitch, but keeps the brightness of the last tone', () => {
    play({ hertz: 1200, loudness: 0.1 }); // the first tone has the brightness 0.3
    const lastTone = play({ hertz: 1200, loudness: 0.2 });
    const silence = play({ hertz: 0, loudness: 0 });

    expect(lastTone.brightness).toBeCloseTo(0.6, 2);
    expect(silence).toMatchObject({ isSilent: true, pitch: 0, brightness: lastTone.brightness });
  });

  it('is everything that isn’t louder than the limit that the user has chosen', () => {
    const measuredAs3 = { hertz: 1200, loudness: 3 / FULL_VOLUME };

    // `audioStreamSensitivity` is the limit, so higher values are less sensitive.
    wave.audioStreamSensitivity = 4;
    expect(play(measuredAs3).isSilent).toBe(true);

    wave.audioStreamSensitivity = 2.5;
    expect(play(measuredAs3).isSilent).toBe(false);
  });
});

it('a block of sound that is too short is refused', () => {
  const halfBlock = new Uint8Array(1024);
  expect(() => createAudioWaveform(halfBlock)).toThrow(RangeError);
});

/** Plays one block of a tone in party mode. The loudness is from 0 to 1. */
function play({ hertz, loudness }: { hertz: number; loudness: number }) {
  const color = wave.update(createAudioWaveform(tone(hertz, loudness)), PARTY);
  return {
    brightness: color.hueValue, // the app's name for the brightness
    pitch: color.maxFrequency,
    isSilent: color.lowSignal,
    hasNewColor: !color.isEqualWithPrev,
  };
}
