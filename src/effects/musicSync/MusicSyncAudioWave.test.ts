import { beforeEach, describe, expect, it } from 'vitest';
import { ColorModes } from '#/devices/effects/musicSyncSlice';
import { encodeColorDatagram } from './colorDatagram';
import { createAudioWaveform, MusicSyncAudioWave } from './MusicSyncAudioWave';
import { tone } from './testing/tone';

const { PARTY, ROMANTIC } = ColorModes;

let wave: MusicSyncAudioWave;

beforeEach(() => {
  wave = new MusicSyncAudioWave();
});

/** Plays a tone in party mode. The loudness is from 0 to 1. */
const play = (hertz: number, loudness?: number) =>
  wave.update(createAudioWaveform(tone(hertz, loudness)), PARTY);

describe('the colour of a tone', () => {
  it.each([
    { mode: PARTY, hertz: 1200, red: 63, green: 77, blue: 0 },
    { mode: ROMANTIC, hertz: 1200, red: 64, green: 0, blue: 77 },
    { mode: PARTY, hertz: 3000, red: 0, green: 77, blue: 71 },
  ])('follows its pitch: $hertz Hz in mode $mode', ({ mode, hertz, red, green, blue }) => {
    const color = wave.update(createAudioWaveform(tone(hertz)), mode);

    expect(color.maxFrequency).toBe(hertz);
    expect(color.lastMagnitudeValue).toBeCloseTo(512, 0);
    expect([...encodeColorDatagram(color.calculatedColor)]).toEqual([2, 5, red, green, blue]);
  });

  it('gets brighter with the volume', () => {
    expect(play(1200, 0.1).hueValue).toBe(0.3);
    expect(play(1200, 0.2).hueValue).toBeCloseTo(0.6, 2);
    expect(play(1200, 0.4).hueValue).toBe(1);
  });

  it('stays dark for a hum, however loud', () => {
    expect(play(60, 0.1).hueValue).toBe(0.3);
    expect(play(60, 0.2).hueValue).toBe(0.3);
    expect(play(60, 0.4).hueValue).toBe(0.3);
  });

  it('changes only when a tone starts or ends', () => {
    const SILENT = 0;
    const LOUD = 1;

    expect(play(1200, SILENT).isEqualWithPrev).toBe(true);
    expect(play(1200, LOUD).isEqualWithPrev).toBe(false);
    expect(play(1200, LOUD).isEqualWithPrev).toBe(true);
    expect(play(1200, SILENT).isEqualWithPrev).toBe(false);
    expect(play(1200, SILENT).isEqualWithPrev).toBe(true);
  });
});

describe('silence', () => {
  it('keeps the brightness of the last tone', () => {
    play(1200, 0.1);
    play(1200, 0.4);
    play(1200, 0);

    expect(wave.getAudioColor()).toMatchObject({ lowSignal: true, hueValue: 0.6, maxFrequency: 0 });
  });

  it('is everything that isn’t louder than the sensitivity', () => {
    const magnitude = 3;
    const loudness = magnitude / 512;

    wave.audioStreamSensitivity = 4;
    expect(play(1200, loudness).lowSignal).toBe(true);

    wave.audioStreamSensitivity = 2.5;
    expect(play(1200, loudness).lowSignal).toBe(false);
  });
});

it('needs a complete block of sound', () => {
  const halfBlock = new Uint8Array(1024);

  expect(() => createAudioWaveform(halfBlock)).toThrow(RangeError);
});
