import type { RGBColor } from '#/core/colors/colors';
import { hsvToRgb } from '#/core/colors/hsv';
import {
  ColorModes,
  MUSIC_SYNC_BUFFER_SIZE,
  MUSIC_SYNC_DEFAULT_AUDIO_SAMPLE_RATE,
  MusicSyncAudioStreamSensitivityValue,
} from '#/devices/effects/musicSyncSlice';
import { getMagnitudes } from './getMagnitudes';
import { getRainbowHueArr } from './musicColors';

export interface AudioColor {
  /** All channels are -1 during silence. */
  calculatedColor: RGBColor;
  /** In hertz. */
  maxFrequency: number;
  maxIndex: number;
  lastMagnitudeValue: number;
  /** The brightness (the V in HSV), from 0.3 to 1. It is 0 before the first sound. */
  hueValue: number;
  lowSignal: boolean;
  isEqualWithPrev: boolean;
}

const SAMPLES = MUSIC_SYNC_BUFFER_SIZE / 2;
const DARKEST = 0.3;
const noColor: RGBColor = { red: -1, green: -1, blue: -1 };

const isEqual = (one: RGBColor, other: RGBColor) =>
  one.red === other.red && one.green === other.green && one.blue === other.blue;

/** Converts signed 16-bit little-endian samples to numbers from -1 to 1. Throws if the block is too short. */
export function createAudioWaveform(block: Uint8Array): Float64Array {
  if (block.length < MUSIC_SYNC_BUFFER_SIZE)
    throw new RangeError(`A block of ${block.length} bytes is too short`);
  const view = new DataView(block.buffer, block.byteOffset, block.byteLength);
  return Float64Array.from({ length: SAMPLES }, (_, sample) => view.getInt16(sample * 2, true) / 32_768);
}

/** Turns the sound of one live stream into colours, block by block. */
export class MusicSyncAudioWave {
  /** In hertz. Lower sounds never increase the brightness. */
  static readonly minFrequency = 100;

  #color: AudioColor = {
    calculatedColor: noColor,
    maxFrequency: 0,
    maxIndex: 0,
    lastMagnitudeValue: 0,
    hueValue: 0,
    lowSignal: true,
    isEqualWithPrev: false,
  };

  constructor(public audioStreamSensitivity: number = MusicSyncAudioStreamSensitivityValue.high) {}

  getAudioColor(): AudioColor {
    return this.#color;
  }

  update(samples: Float64Array, mode: ColorModes): AudioColor {
    const magnitudes = getMagnitudes(samples);
    const peak = magnitudes.reduce((largest, magnitude) => Math.max(largest, magnitude), 0);
    const before = this.#color.calculatedColor;
    if (peak <= this.audioStreamSensitivity) {
      Object.assign(this.#color, { maxFrequency: 0, maxIndex: 0, lastMagnitudeValue: 0, lowSignal: true });
      this.#color.calculatedColor = noColor;
    } else {
      const maxIndex = magnitudes.indexOf(peak);
      const maxFrequency = (maxIndex * MUSIC_SYNC_DEFAULT_AUDIO_SAMPLE_RATE) / SAMPLES;
      const hueValue = this.#getLevel(peak, maxFrequency);
      Object.assign(this.#color, {
        maxFrequency,
        maxIndex,
        lastMagnitudeValue: peak,
        hueValue,
        lowSignal: false,
      });
      const hue =
        mode === ColorModes.ROMANTIC
          ? (getRainbowHueArr()[maxIndex] ?? 0)
          : (maxIndex / magnitudes.length) * 360;
      this.#color.calculatedColor = hsvToRgb(hue, 1, hueValue);
    }
    this.#color.isEqualWithPrev = isEqual(before, this.#color.calculatedColor);
    return this.#color;
  }

  /** Returns the brightness for a sound. It follows the volume in steps, so that small changes cause no flicker. */
  #getLevel(peak: number, frequency: number): number {
    const { hueValue: level, lastMagnitudeValue: last } = this.#color;
    const change = Math.max(-1, Math.min(1, (peak - last) / Math.max(last, 1)));
    const candidate = Math.max(DARKEST, Math.min(1, level + level * change));
    if (Math.abs(candidate - level) <= 0.1) return level;
    return frequency < MusicSyncAudioWave.minFrequency ? DARKEST : candidate;
  }
}
