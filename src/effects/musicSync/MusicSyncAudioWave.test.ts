import { describe, expect, it } from 'vitest';
import { ColorModes } from '#/devices/effects/musicSyncSlice';
import { encodeColorDatagram } from './colorDatagram';
import { createAudioWaveform, MusicSyncAudioWave } from './MusicSyncAudioWave';
import { tone as block } from './testing/tone';

const tone = (hertz: number, loudness?: number) => createAudioWaveform(block(hertz, loudness));

describe('the colour of a sound', () => {
  it.each([
    { mode: ColorModes.PARTY, hertz: 1200, datagram: [2, 5, 63, 77, 0] },
    { mode: ColorModes.ROMANTIC, hertz: 1200, datagram: [2, 5, 64, 0, 77] },
    { mode: ColorModes.PARTY, hertz: 3000, datagram: [2, 5, 0, 77, 71] },
  ])('follows its pitch: $hertz Hz in mode $mode', ({ mode, hertz, datagram }) => {
    const color = new MusicSyncAudioWave().update(tone(hertz), mode);
    expect(color.maxFrequency).toBe(hertz);
    expect(color.lastMagnitudeValue).toBeCloseTo(512, 0);
    expect([...encodeColorDatagram(color.calculatedColor)]).toEqual(datagram);
  });

  it('gets brighter with the volume, but not for a hum', () => {
    const levels = (hertz: number) => {
      const wave = new MusicSyncAudioWave();
      return [0.1, 0.2, 0.4].map((loudness) => wave.update(tone(hertz, loudness), ColorModes.PARTY).hueValue);
    };
    const [first, second, third] = levels(1200);
    expect(first).toBe(0.3);
    expect(second).toBeCloseTo(0.6, 2);
    expect(third).toBe(1);
    expect(levels(60)).toEqual([0.3, 0.3, 0.3]);
  });

  it('stays the same during a constant tone and during silence', () => {
    const wave = new MusicSyncAudioWave();
    const repeats = [0, 1, 1, 0, 0].map(
      (loudness) => wave.update(tone(1200, loudness), ColorModes.PARTY).isEqualWithPrev,
    );
    expect(repeats).toEqual([true, false, true, false, true]);
    expect(wave.getAudioColor()).toMatchObject({ lowSignal: true, hueValue: 0.3, maxFrequency: 0 });
  });

  it('is that of silence if no frequency is louder than the current sensitivity', () => {
    const wave = new MusicSyncAudioWave(4);
    expect(wave.update(tone(1200, 3 / 512), ColorModes.PARTY).lowSignal).toBe(true);
    wave.audioStreamSensitivity = 2.5;
    expect(wave.update(tone(1200, 3 / 512), ColorModes.PARTY).lowSignal).toBe(false);
  });

  it('needs a complete block', () => {
    expect(() => createAudioWaveform(new Uint8Array(1024))).toThrow(RangeError);
  });
});
