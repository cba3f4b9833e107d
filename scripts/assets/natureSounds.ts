import { randomNumbers } from './drawing.ts';
import {
  burst,
  type Event,
  events,
  gusts,
  hiss,
  type Layer,
  randomTimes,
  repeatTimes,
  swell,
  tone,
} from './synthesizer.ts';

const always = (value: number) => () => value;

const wind = (seed: number, loudness: number, low = 220, high = 520): Layer => {
  const gust = gusts(seed / 10);
  return hiss({
    seed,
    frequency: (time) => low + (high - low) * gust(time),
    sharpness: 1.6,
    loudness: (time) => loudness * (0.25 + 0.75 * gust(time)),
  });
};

function birdsong(seed: number, songs: number[], pitch: number, notes: number, loudness: number): Layer {
  const random = randomNumbers(seed);
  const figure = Array.from({ length: notes }, () => ({
    from: pitch * (0.85 + random() * 0.35),
    to: pitch * (0.85 + random() * 0.35),
    duration: 0.05 + random() * 0.09,
    trill: random() < 0.4 ? pitch * 0.06 : 0,
  }));
  const moments = repeatTimes(20, songs).flatMap((song) => figure.map((_, index) => song + index * 0.15));
  return events(moments, (index) => {
    const { from, to, duration, trill } = figure[index % notes]!;
    return tone(
      duration,
      (time) => from + ((to - from) * time) / duration + trill * Math.sin(2 * Math.PI * 38 * time),
      loudness,
      0.12,
    );
  });
}

/** Waves on a shore: a low rumble, then the brighter hiss of the foam. */
const surf = (seed: number, period: number, shift: number, loudness: number): Layer[] => [
  hiss({
    seed,
    frequency: (time) => 180 + 420 * swell(period, shift)(time),
    loudness: (time) => loudness * (0.18 + 0.82 * swell(period, shift)(time) ** 2),
  }),
  hiss({
    seed: seed + 1,
    frequency: always(1500),
    loudness: (time) => loudness * 0.35 * swell(period, shift - 0.1)(time) ** 4,
  }),
];

const gull = (pitch: number, loudness: number): Event =>
  tone(
    0.42,
    (time) => pitch * (1 + 0.25 * Math.sin(Math.PI * Math.min(1, time / 0.3)) - 0.3 * time),
    loudness,
    0.7,
  );

/** Short tones that rise, like bursting bubbles. Without them, the noise doesn't sound like water. */
const bubbles = (seed: number, perSecond: number, loudness: number): Layer => {
  const random = randomNumbers(seed);
  return events(randomTimes(seed + 1, perSecond), () => {
    const pitch = 420 + random() ** 2 * 1500;
    const duration = 0.02 + random() * 0.05;
    return tone(duration, (time) => pitch * (1 + 3 * time), loudness * (0.2 + random() * 0.8));
  });
};

const crackle = (
  seed: number,
  perSecond: number,
  duration: number,
  loudness: number,
  softness: number,
): Layer => {
  const random = randomNumbers(seed);
  return events(randomTimes(seed + 1, perSecond), (index) =>
    burst(seed + index, duration * (0.4 + random()), loudness * random() ** 3, softness),
  );
};

/** Footsteps in dry leaves. Each step is a heel and then a toe, which both consist of many short crackles. */
const footsteps = (): Layer => {
  const random = randomNumbers(51);
  const moments = repeatTimes(0.625).flatMap((step) =>
    Array.from({ length: 26 }, (_, grain) => step + (grain < 10 ? 0 : 0.13) + random() * 0.12),
  );
  return events(moments, (index) =>
    burst(900 + index, 0.02 + random() * 0.05, 0.25 + random() * 0.5, 0.25 + random() * 0.3),
  );
};

const thunder = (moment: number, loudness: number): Layer =>
  events(
    [0, 0.5, 1.1, 1.9, 3].map((delay) => moment + delay),
    (index) => burst(700 + index, 4.5 - index * 0.4, loudness * (1 - index * 0.13), 0.96),
  );

/** A purring cat, which sounds a little higher and softer when it breathes in. */
const purr = (): Layer[] => {
  const breath = swell(2.5);
  const pulse = (time: number) => {
    const beats = 25 * time + 0.3 * Math.sin((2 * Math.PI * time) / 2.5);
    return Math.max(0, Math.cos(2 * Math.PI * beats)) ** 3;
  };
  const loudness = (time: number) => pulse(time) * (0.3 + 0.7 * breath(time));
  return [
    hiss({ seed: 41, frequency: always(140), sharpness: 1.5, loudness: (time) => 2.4 * loudness(time) }),
    hiss({ seed: 42, frequency: always(520), loudness: (time) => 0.7 * loudness(time) }),
    hiss({ seed: 43, frequency: always(1400), loudness: (time) => 0.05 * breath(time) }),
  ];
};

/** The layers of each sound, by file name. */
export const natureSounds: Readonly<Record<string, () => Layer[]>> = {
  winter: () => [
    wind(11, 1, 300, 800),
    hiss({
      seed: 12,
      frequency: (time) => 620 + 380 * gusts(0.3)(time),
      sharpness: 14,
      loudness: (time) => 0.12 * gusts(0.3)(time),
    }),
    hiss({ seed: 13, frequency: always(3200), loudness: (time) => 0.08 * gusts(0.6)(time) }),
  ],
  wind_birds: () => [
    wind(21, 0.8),
    hiss({ seed: 22, frequency: always(2400), loudness: (time) => 0.07 * gusts(0.2)(time) }),
    birdsong(23, [1.2, 6.1, 11.4, 16.2], 3100, 6, 0.1),
    birdsong(24, [3.6, 8.8, 14], 4200, 4, 0.06),
  ],
  water: () => [
    hiss({ seed: 31, frequency: (time) => 800 + 200 * swell(4)(time), loudness: always(0.16) }),
    hiss({ seed: 32, frequency: always(2600), loudness: always(0.06) }),
    bubbles(33, 70, 0.22),
  ],
  birds_sea: () => [
    ...surf(91, 10, 0, 0.8),
    ...surf(93, 20 / 3, 0.4, 0.4),
    events(repeatTimes(20, [2.4, 2.95, 3.5, 9.2, 9.8, 15.1, 15.6, 16.1, 16.6]), (index) =>
      gull(1150 + (index % 3) * 90, 0.07),
    ),
  ],
  fire_crackling: () => [
    hiss({ seed: 81, frequency: always(120), loudness: (time) => 0.5 + 0.3 * gusts()(time) }),
    hiss({ seed: 82, frequency: always(900), loudness: (time) => 0.05 + 0.05 * gusts(0.5)(time) }),
    crackle(83, 22, 0.012, 1.1, 0.1),
    crackle(84, 3, 0.05, 1.6, 0.45),
  ],
  forest_birds: () => [
    wind(71, 0.3),
    hiss({ seed: 72, frequency: always(3000), loudness: (time) => 0.03 + 0.04 * gusts(0.4)(time) }),
    birdsong(73, [0.8, 5.2, 10.3, 15.4], 3600, 7, 0.09),
    birdsong(74, [2.7, 7.5, 12.6, 17.7], 2600, 5, 0.07),
    birdsong(75, [4.1, 9.3, 13.9, 18.6], 4900, 3, 0.045),
    events(repeatTimes(20, [6.2, 6.65, 7.7, 8.15]), (index) =>
      tone(0.26, always(index % 2 ? 540 : 680), 0.09, 0.1),
    ),
  ],
  leaves: () => [footsteps(), wind(52, 0.25)],
  calm_sea: () => [...surf(61, 10, 0, 0.7), ...surf(63, 20, 0.3, 0.5)],
  rain: () => [
    hiss({ seed: 14, frequency: always(1300), loudness: always(0.3) }),
    hiss({ seed: 15, frequency: always(3000), sharpness: 1, loudness: always(0.12) }),
    crackle(16, 60, 0.012, 0.5, 0.3),
    thunder(4, 1.7),
  ],
  purring: purr,
};
