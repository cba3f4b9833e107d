import { describe, expect, it } from 'vitest';
import type { Effect } from './effect';
import { convertEffectCommand } from './effectCommands';
import { scenes } from './effectsSlice';

// A scene is a built-in effect. The tests of `effectCommands` explain the commands of its script.

describe('every built-in scene', () => {
  it('has its own id', () => {
    const ids = scenes.map(({ id }) => id);
    const duplicates = ids.filter((id, index) => ids.indexOf(id) !== index);
    expect(duplicates).toEqual([]);
  });

  it('keeps its id, which routines and automations have stored', () => {
    // Some examples are enough to notice a shifted list. The tests below also find their scenes by id.
    const examples = ['100 Warm White', '108 Fireplace', '110 Romantic', '142 Sunrise', '205 deodorizing'];
    expect(scenes.map(idAndLabelOf)).toEqual(expect.arrayContaining(examples));
  });

  it('fits into a device’s memory, which has room for 600 characters', () => {
    const tooLong = scenes.filter(({ commands }) => commands.length > 600);
    expect(tooLong.map(({ label }) => label)).toEqual([]);
  });

  it('consists of complete steps if it is for lamps', () => {
    // A step is a colour, "5ch" with seven values, and a pause, "p" with its length.
    const completeSteps = /^(5ch( \d+){7};p \d+;)+$/;
    const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);
    const incomplete = lampScenes.filter(({ commands }) => !completeSteps.test(commands));
    expect(incomplete.map(({ label }) => label)).toEqual([]);
  });
});

// The scripts are built in four ways. Each of the next four tests checks one of them, with a scene as an example.

it('"Night Light" has a single colour', () => {
  expect(findScene('103 Night Light').commands).toBe('5ch 9830 3276 0 1310 0 65535 500;p 1000;');
});

it('"Magic Mood" fades from pink to blue, and is dimmed', () => {
  const [pink, blue] = findScene('122 Magic Mood').commands.split(/(?=5ch)/);
  expect(pink).toBe('5ch 65535 27242 53456 0 0 35535 2400;p 1180;'); // The full brightness would be 65535, not 35535.
  expect(blue).toBe('5ch 30326 33924 65535 0 0 35535 2200;p 1110;');
});

it('"Vigor" flashes in eight colours, because the lamp is almost dark after each', () => {
  const ALMOST_DARK = '5ch 257 257 257 0 0 65535 25;p 50;';

  expect(findScene('132 Vigor').commands.split(ALMOST_DARK)).toEqual([
    '5ch 65535 10280 10280 0 0 65535 25;p 950;', // red
    '5ch 65535 30840 10280 0 0 65535 25;p 950;', // orange
    '5ch 65535 59110 10280 0 0 65535 25;p 950;', // yellow
    '5ch 10280 65535 10280 0 0 65535 25;p 950;', // green
    '5ch 10280 65535 51400 0 0 65535 25;p 950;', // turquoise
    '5ch 10280 25700 65535 0 0 65535 25;p 950;', // blue
    '5ch 30840 10280 65535 0 0 65535 25;p 950;', // violet
    '5ch 65535 10280 46260 0 0 65535 25;p 950;', // pink
    '', // Nothing follows the last dark step.
  ]);
});

// "rm 7 10;" runs a purifier in mode 7, for pets, for 10 minutes, and "p 600000;" waits until these are over.
it.each([
  ['201 smoking', { commands: 'rm 7 7;p 420000;rm 3 3;p 180000;', duration: 10 }],
  ['203 home_way', { commands: 'rm 7 10;p 600000;rm 3 50;p 3000000;', duration: 60 }],
])('"%s" cleans the air first in pet mode and then with gusts', (scene, expected) => {
  expect(findScene(scene)).toMatchObject(expected);
});

it.each(['136 Good morning', '137 Good evening', '138 Good night'])(
  '"%s" repeats only after a day, so that its last light stays on',
  (scene) => {
    expect(minutesOf(scene)).toBe(24 * 60);
  },
);

it.each([
  ['139 Yoga', 60],
  ['140 Pomodoro', 130],
  ['141 Pomodoro short', 30],
])('"%s" takes %i minutes', (scene, minutes) => {
  expect(minutesOf(scene)).toBe(minutes);
});

function idAndLabelOf({ id, label }: Effect): string {
  return `${id} ${label}`;
}

function findScene(idAndLabel: string): Effect {
  const scene = scenes.find((candidate) => idAndLabelOf(candidate) === idAndLabel);
  if (!scene) throw new Error(`There is no scene "${idAndLabel}"`);
  return scene;
}

function minutesOf(idAndLabel: string): number {
  const steps = convertEffectCommand(findScene(idAndLabel));
  return steps.reduce((total, { duration }) => total + duration, 0) / 60_000;
}
