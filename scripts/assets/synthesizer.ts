import { Mp3Encoder } from '@breezystack/lamejs';
import { randomNumbers } from './drawing.ts';

const FILE_RATE = 32_000;
/** A hair less: so a minute fills whole frames of an MP3 file, which have 1152 samples each. */
const RATE = 31_968;
const SECONDS = 60;
/** The end is faded into the beginning over this time, so that the sound can be repeated without a seam. */
const SEAM = 2;
const LENGTH = (SECONDS + SEAM) * RATE;

/** A value that changes with the time in seconds. Periods that divide a minute keep the loop whole. */
export type Course = (seconds: number) => number;
export type Layer = Float32Array;

/** Rises from 0 to 1 and falls again, once in each period. */
export const swell =
  (period: number, shift = 0): Course =>
  (time) =>
    0.5 - 0.5 * Math.cos(2 * Math.PI * (time / period + shift));

/** Restless, as wind is. */
export const gusts =
  (shift = 0): Course =>
  (time) =>
    0.5 * swell(10, shift)(time) + 0.3 * swell(4, shift * 3)(time) + 0.2 * swell(20 / 13, shift * 7)(time);

interface Hiss {
  seed: number;
  /** Middle of the band that is heard, in hertz. */
  frequency: Course;
  /** Low values let a wide band through, high ones whistle. */
  sharpness?: number;
  loudness: Course;
}

/** Noise through a filter that can wander. */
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

/** One short sound: `at` gives its sample for the seconds since it began. */
export interface Event {
  duration: number;
  at: Course;
}

/** Short sounds at the given moments. */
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

/** Moments scattered over the whole time. */
export function anyTime(seed: number, perSecond: number): number[] {
  const random = randomNumbers(seed);
  return Array.from({ length: perSecond * (SECONDS + SEAM) }, () => random() * (SECONDS + SEAM));
}

/** Moments at a steady pace, or those named, repeated so that the loop stays whole. */
export const every = (period: number, moments = [0]): number[] =>
  Array.from({ length: Math.ceil((SECONDS + SEAM) / period) }, (_, round) =>
    moments.map((moment) => round * period + moment),
  ).flat();

/** A tone whose pitch follows a course; it swells and fades. */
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

/** A burst of noise that dies away; `softness` from 0 (sharp) to 1 (dull). */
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
  for (let index = 0; index < SEAM * RATE; index++) {
    const part = (index / (SEAM * RATE)) * (Math.PI / 2);
    loop[index] = whole[index]! * Math.sin(part) + whole[SECONDS * RATE + index]! * Math.cos(part);
  }
  return loop;
}

/** As ears judge it: what lies above 1500 Hz counts twice. */
function measureLoudness(loop: Float32Array): number {
  let low = 0;
  let power = 0;
  for (const sample of loop) {
    low += 0.255 * (sample - low);
    power += (2 * sample - low) ** 2;
  }
  return Math.sqrt(power / loop.length);
}

/** A minute as an MP3 file, as loud as the others. Joined end to end, its rounds have no seam. */
export function encodeLoop(layers: Layer[]): Uint8Array {
  const loop = mix(layers);
  // Bent at the top, so that single cracks don't hold down a whole fire.
  const top = 4 * measureLoudness(loop);
  const bent = loop.map((sample) => Math.tanh(sample / top));
  const gain = (0.12 / measureLoudness(bent)) * 32_767;
  const round = Int16Array.from(bent, (sample) => sample * gain);
  const encoder = new Mp3Encoder(1, FILE_RATE, 64);
  // The first round begins with silence, the second with the end of the first.
  encoder.encodeBuffer(round);
  return new Uint8Array(encoder.encodeBuffer(round));
}
