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

it('"Magic Mood" begins in pink, and is dimmed', () => {
  // The full brightness would be 65535.
  expect(findScene('122 Magic Mood').commands).toMatch(/^5ch 65535 27242 53456 0 0 35535 2400;p 1180;/);
});

it('"Rythm" flashes in three colours, because the lamp is almost dark after each', () => {
  const ALMOST_DARK = '5ch 257 257 257 0 0 65535 55;p 65;';
  const pink = '5ch 65535 0 25700 0 0 65535 55;p 935;';
  const violet = '5ch 30840 10280 59110 0 0 65535 55;p 935;';
  const blue = '5ch 10280 30840 65535 0 0 65535 55;p 935;';

  expect(findScene('134 Rythm').commands).toBe(
    pink + ALMOST_DARK + violet + ALMOST_DARK + blue + ALMOST_DARK,
  );
});

it('"smoking" cleans the air for 10 minutes, first in pet mode and then with gusts', () => {
  // "rm 7 7;" runs a purifier in mode 7, for pets, for 7 minutes, and "p 420000;" waits until these are over.
  const commands = 'rm 7 7;p 420000;rm 3 3;p 180000;';
  expect(findScene('201 smoking')).toMatchObject({ commands, duration: 10 });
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
