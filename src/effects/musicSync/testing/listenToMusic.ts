import { expect } from 'vitest';
import { ColorModes } from '#/devices/effects/musicSyncSlice';
import { encodeColorDatagram } from '../colorDatagram';
import { createAudioWaveform, MusicSyncAudioWave } from '../MusicSyncAudioWave';
import { tone } from './tone';

const modes = { party: ColorModes.PARTY, romantic: ColorModes.ROMANTIC };

/** What lamps receive for the colours of the first tone, which have a brightness of 30 %. */
const colorsByDatagram: Record<string, string> = {
  '2,5,0,77,0': 'green',
  '2,5,0,0,77': 'blue',
  '2,5,77,77,0': 'yellow',
};

interface Tone {
  hertz?: number;
  /** In percent. 0 is silence. */
  volume?: number;
  mode?: keyof typeof modes;
}

/** Starts a phone that turns music into colours. */
export function listenToMusic() {
  const wave = new MusicSyncAudioWave();
  return {
    /** Sounds up to this volume count as silence. The highest volume is 512. */
    ignoreVolumesUpTo(limit: number) {
      wave.audioStreamSensitivity = limit;
    },

    /** Plays a tone, and returns what the phone has measured, and what the lamps show. */
    play({ hertz = 1200, volume = 100, mode = 'party' }: Tone) {
      const result = wave.update(createAudioWaveform(tone(hertz, volume / 100)), modes[mode]);
      expect(wave.getAudioColor()).toEqual(result);
      const datagram = encodeColorDatagram(result.calculatedColor).join();
      return {
        color: colorsByDatagram[datagram] ?? datagram,
        isNewColor: !result.isEqualWithPrev,
        brightness: `${Math.round(result.hueValue * 100)} %`, // in spite of its name, this isn't the hue
        isSilence: result.lowSignal,
        measured: { hertz: result.maxFrequency, volume: Math.round(result.lastMagnitudeValue) },
      };
    },
  };
}
