/*
 * Checks single built-in scenes against known values. `getScene` finds a scene by its label and
 * throws if there is none, while `getSteps` and `getMinutes` also convert its script into steps,
 * so a mistake in the conversion shows up here too. Two lamp scenes are called "Night Light"; the
 * expected script belongs to the one that comes first in the list.
 */
import { expect, it } from 'vitest';
import { purifierPhase } from '../testing/scripts';
import { getMinutes, getScene, getSteps } from './testing/readScenes';

// Users know these scenes. If one is changed on purpose, its test has to change as well.

it('"Night Light" is written as lamps read it', () => {
  // Red, green, blue, cold white, warm white, brightness and the time to fade. Then the time until the next step.
  expect(getScene('Night Light').commands).toBe('5ch 9830 3276 0 1310 0 65535 500;p 1000;');
});

it('"Magic Mood" fades slowly from pink to blue, and is dimmed', () => {
  const [pink, blue] = getSteps('Magic Mood');

  // The channels 65535, 27242 and 53456 divided by 257 are 255, 106 and 208, in hexadecimal `ff`,
  // `6a` and `d0`.
  expect(pink).toMatchObject({ color: '#ff6ad0', brightness: 'dimmed', fade: 2400, wait: 1180 });
  expect(blue).toMatchObject({ color: '#7684ff', brightness: 'dimmed' });
});

it('"Vigor" flashes in eight colours, because the lamp is almost dark after each', () => {
  const ALMOST_BLACK = '#010101';
  const steps = getSteps('Vigor').map(({ color }) => (color === ALMOST_BLACK ? 'dark' : 'colour'));

  expect(steps.join(' ')).toBe(
    'colour dark colour dark colour dark colour dark colour dark colour dark colour dark colour dark',
  );
});

it('"Fireplace" has a sound', () => {
  expect(getScene('Fireplace').sound?.title.en).toBe('Fire Crackling');
});

it.each(['Good morning', 'Good evening', 'Good night'])(
  '"%s" repeats only after a day, so that its last light stays on',
  (label) => {
    expect(getMinutes(label)).toBe(24 * 60);
  },
);

it.each([
  ['Yoga', 60],
  ['Pomodoro', 130],
  ['Pomodoro short', 30],
])('"%s" takes %i minutes', (label, minutes) => {
  // Only the waits count, not the fades: "Pomodoro" has four times 25 minutes of work and pauses
  // of 5, 5, 5 and 15, which makes 130.
  expect(getMinutes(label)).toBe(minutes);
});

it('"smoking" cleans the air for 10 minutes, most of them in pet mode', () => {
  expect(getScene('smoking')).toMatchObject({
    commands: purifierPhase({ mode: 'pet', minutes: 7 }) + purifierPhase({ mode: 'gust', minutes: 3 }),
    duration: 10,
  });
});

it('"home_way" cleans the air for an hour, most of it in gust mode', () => {
  expect(getScene('home_way')).toMatchObject({
    commands: purifierPhase({ mode: 'pet', minutes: 10 }) + purifierPhase({ mode: 'gust', minutes: 50 }),
    duration: 60,
  });
});
