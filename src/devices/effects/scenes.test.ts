import { describe, expect, it } from 'vitest';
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
    // Some examples are enough to notice a shifted list.
    expect(scenes.map(({ id, label }) => `${id} ${label}`)).toEqual(
      expect.arrayContaining([
        '103 Night Light',
        '108 Fireplace',
        '110 Romantic',
        '122 Magic Mood',
        '132 Vigor',
        '136 Good morning',
        '137 Good evening',
        '138 Good night',
        '139 Yoga',
        '140 Pomodoro',
        '141 Pomodoro short',
        '201 smoking',
        '203 home_way',
      ]),
    );
  });

  it('fits into a device’s memory, which has room for 600 characters', () => {
    const tooLong = scenes.filter(({ commands }) => commands.length > 600);
    expect(tooLong.map(({ label }) => label)).toEqual([]);
  });

  it('shows a colour and then waits, again and again, if it is for lamps', () => {
    const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);
    const incomplete = lampScenes.filter(({ commands }) => !/^(5ch( \d+){7};p \d+;)+$/.test(commands));
    expect(incomplete.map(({ label }) => label)).toEqual([]);
  });
});

describe('the scene', () => {
  it('"Night Light" has a single colour', () => {
    expect(findScene('Night Light').commands).toBe('5ch 9830 3276 0 1310 0 65535 500;p 1000;');
  });

  it('"Magic Mood" fades slowly from pink to blue, and is dimmed', () => {
    const PINK = '5ch 65535 27242 53456 0 0 35535 2400;p 1180;';
    const BLUE = '5ch 30326 33924 65535 0 0 35535 2200;p 1110;';
    expect(findScene('Magic Mood').commands).toMatch(new RegExp(`^${PINK}${BLUE}`));
  });

  it('"Vigor" flashes in eight colours, because the lamp is almost dark after each', () => {
    const ALMOST_DARK = '5ch 257 257 257 0 0 65535 25;p 50;';
    expect(findScene('Vigor').commands.split(ALMOST_DARK)).toEqual([
      '5ch 65535 10280 10280 0 0 65535 25;p 950;', // red
      '5ch 65535 30840 10280 0 0 65535 25;p 950;', // orange
      '5ch 65535 59110 10280 0 0 65535 25;p 950;', // yellow
      '5ch 10280 65535 10280 0 0 65535 25;p 950;', // green
      '5ch 10280 65535 51400 0 0 65535 25;p 950;', // turquoise
      '5ch 10280 25700 65535 0 0 65535 25;p 950;', // blue
      '5ch 30840 10280 65535 0 0 65535 25;p 950;', // violet
      '5ch 65535 10280 46260 0 0 65535 25;p 950;', // pink
      '',
    ]);
  });

  it('"Fireplace" has a sound', () => {
    expect(findScene('Fireplace').sound?.title.en).toBe('Fire Crackling');
  });

  const DAY = 24 * 60;
  it.each([
    // These repeat only after a day, so that their last light stays on.
    ['Good morning', DAY],
    ['Good evening', DAY],
    ['Good night', DAY],
    ['Yoga', 60],
    ['Pomodoro', 130],
    ['Pomodoro short', 30],
  ])('"%s" takes %i minutes', (label, minutes) => {
    // If all of these are wrong, `convertEffectCommand` may be the cause.
    const steps = convertEffectCommand(findScene(label));
    const milliseconds = steps.reduce((total, { duration }) => total + duration, 0);
    expect(milliseconds / 60_000).toBe(minutes);
  });
});

// The scripts of purifiers contain the number of a mode, and its duration both in minutes and in milliseconds. Mode 3 is
// for gusts, 6 for sleep and 7 for pets.
it.each([
  ['smoking', { duration: 10, commands: 'rm 7 7;p 420000;rm 3 3;p 180000;' }],
  ['home_way', { duration: 60, commands: 'rm 7 10;p 600000;rm 3 50;p 3000000;' }],
  ['meeting', { duration: 45, commands: 'rm 6 45;p 2700000;' }],
])('the air purifier’s scene "%s" has its modes and its duration in minutes', (label, scene) => {
  expect(findScene(label)).toMatchObject(scene);
});

function findScene(label: string) {
  const scene = scenes.find((candidate) => candidate.label === label);
  if (!scene) throw new Error(`There is no scene "${label}"`);
  return scene;
}
