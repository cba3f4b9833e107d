import { Mp3Encoder } from '@breezystack/lamejs';
import { randomNumbers } from './drawing.ts';

const FILE_RATE = 32_000;
/** The sample rate of the sounds. At this rate, a minute fills exactly 1665 MP3 frames of 1152 samples each. */
const RATE = 31_968;
const SECONDS = 60;
/** How long the end is faded into the beginning, so that the sound loops without an audible jump. */
const CROSSFADE_SECONDS = 2;
const LENGTH = (SECONDS + CROSSFADE_SECONDS) * RATE;

/** A value that changes over time. It should repeat every minute, so that the sound can loop. */
export type Course = (seconds: number) => number;
export type Layer = Float32Array;

/** Rises from 0 to 1 and falls again, once in each period. */
export const swell =
  (period: number, shift = 0): Course =>
  (time) =>
    0.5 - 0.5 * Math.cos(2 * Math.PI * (time / period + shift));

export const gusts =
  (shift = 0): Course =>
  (time) =>
    0.5 * swell(10, shift)(time) + 0.3 * swell(4, shift * 3)(time) + 0.2 * swell(20 / 13, shift * 7)(time);

interface Hiss {
  seed: number;
  /** The centre of the noise's frequency band, in hertz. */
  frequency: Course;
  /** Low values give a wide band, which sounds like noise. High values sound like a whistle. */
  sharpness?: number;
  loudness: Course;
}

export function hiss({ seed, frequency, sharpness = 0.7, loudness }: Hiss): Layer {
  const random = randomNumbers(seed);
  const layer = new Float32Array(LENGTH);
  let low = 0;
  let band = 0;
  for (let index = 0; index < LENGTH; index++) {
    const time = index / RATE;
    const tuning = 2 * Math.sin((Math.PI * Math.min(frequency(time), RATE / 7)) / RATE);
    low += tuning * band;
    band += tuning * (random() * 2 - 1 - low - band / sharpness);
    layer[index] = band * loudness(time);
  }
  return layer;
}

/** A short sound. `at` returns its sample at a time in seconds since its start. */
export interface Event {
  duration: number;
  at: Course;
}

/** Creates a layer with short sounds at the given times, in seconds. */
export function events(moments: number[], make: (index: number) => Event): Layer {
  const layer = new Float32Array(LENGTH);
  moments.forEach((moment, index) => {
    const { duration, at } = make(index);
    const start = Math.floor(moment * RATE);
    const end = Math.min(LENGTH, start + Math.floor(duration * RATE));
    for (let place = start; place < end; place++) layer[place]! += at((place - start) / RATE);
  });
  return layer;
}

export function randomTimes(seed: number, perSecond: number): number[] {
  const random = randomNumbers(seed);
  return Array.from(
    { length: perSecond * (SECONDS + CROSSFADE_SECONDS) },
    () => random() * (SECONDS + CROSSFADE_SECONDS),
  );
}

/**
 * Repeats a pattern of times, in seconds, in every period of the sound. By default, returns the start of each period.
 */
export const repeatTimes = (period: number, moments = [0]): number[] =>
  Array.from({ length: Math.ceil((SECONDS + CROSSFADE_SECONDS) / period) }, (_, round) =>
    moments.map((moment) => round * period + moment),
  ).flat();

/** Creates a tone that swells and fades. */
export function tone(duration: number, pitch: Course, loudness: number, overtone = 0): Event {
  let phase = 0;
  return {
    duration,
    at(time) {
      phase += (2 * Math.PI * pitch(time)) / RATE;
      const envelope = Math.sin((Math.PI * time) / duration) ** 1.5;
      return loudness * envelope * (Math.sin(phase) + overtone * Math.sin(2 * phase));
    },
  };
}

/** Creates a burst of noise that fades out. `softness` is between 0 (sharp) and 1 (dull). */
export function burst(seed: number, duration: number, loudness: number, softness: number): Event {
  const random = randomNumbers(seed);
  let last = 0;
  return {
    duration,
    at(time) {
      last += (random() * 2 - 1 - last) * (1 - softness);
      return loudness * last * Math.exp((-5 * time) / duration) * Math.min(1, time * 2000);
    },
  };
}

function mix(layers: Layer[]): Float32Array {
  const whole = new Float32Array(LENGTH);
  for (const layer of layers) for (let index = 0; index < LENGTH; index++) whole[index]! += layer[index]!;
  const loop = whole.slice(0, SECONDS * RATE);
  for (let index = 0; index < CROSSFADE_SECONDS * RATE; index++) {
    const part = (index / (CROSSFADE_SECONDS * RATE)) * (Math.PI / 2);
    loop[index] = whole[index]! * Math.sin(part) + whole[SECONDS * RATE + index]! * Math.cos(part);
  }
  return loop;
}

/** Measures the loudness as people hear it, with double weight for frequencies above 1500 Hz. */
function measureLoudness(loop: Float32Array): number {
  let low = 0;
  let power = 0;
  for (const sample of loop) {
    low += 0.255 * (sample - low);
    power += (2 * sample - low) ** 2;
  }
  return Math.sqrt(power / loop.length);
}

/** Encodes a minute of sound as an MP3 file that loops without an audible jump. All files have the same loudness. */
export function encodeLoop(layers: Layer[]): Uint8Array {
  const loop = mix(layers);
  // Limits the peaks. Otherwise, a few loud cracks would make the rest of a crackling fire too quiet.
  const top = 4 * measureLoudness(loop);
  const limited = loop.map((sample) => Math.tanh(sample / top));
  const gain = (0.12 / measureLoudness(limited)) * 32_767;
  const samples = Int16Array.from(limited, (sample) => sample * gain);
  const encoder = new Mp3Encoder(1, FILE_RATE, 64);
  // The encoder adds silence at the start, so the loop is encoded twice and only the second output is used. That output
  // begins with the end of the first round instead of silence.
  encoder.encodeBuffer(samples);
  return new Uint8Array(encoder.encodeBuffer(samples));
}
