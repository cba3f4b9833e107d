import { describe, expect, it } from 'vitest';
import { convertEffectCommand } from './effectCommands';
import { scenes } from './effectsSlice';

/*
 * A scene has a script, whose commands end with semicolons:
 * - "5ch" shows a colour on a lamp: red, green, blue, cold white, warm white and brightness, each up to 65535. The last
 *   number is how long the lamp fades to the colour.
 * - "rm" starts a mode of an air purifier. The second number is its duration in minutes.
 * - "p" waits until the next command.
 * Other times are in milliseconds.
 */

const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);
const purifierScenes = scenes.filter(({ air_purifier }) => air_purifier);

describe('every built-in scene', () => {
  it('has its own id', () => {
    const ids = new Set(scenes.map(({ id }) => id));
    expect(ids.size).toBe(scenes.length);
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
    expect(tooLong).toEqual([]);
  });

  it('shows a colour and then waits, again and again, if it is for lamps', () => {
    const incomplete = lampScenes.filter(({ commands }) => !/^(5ch( \d+){7};p \d+;)+$/.test(commands));
    expect(incomplete).toEqual([]);
  });
});

// Users know these scenes. If one is changed on purpose, its test has to change as well.
describe('the scene', () => {
  it('"Night Light" has a single colour', () => {
    expect(listSteps('Night Light')).toEqual(['5ch 9830 3276 0 1310 0 65535 500;p 1000;']);
  });

  it('"Magic Mood" fades slowly from colour to colour, and is dimmed', () => {
    expect(listSteps('Magic Mood')).toEqual([
      '5ch 65535 27242 53456 0 0 35535 2400;p 1180;', // pink
      '5ch 30326 33924 65535 0 0 35535 2200;p 1110;', // blue
      '5ch 65535 21331 21331 0 0 35535 2800;p 1200;', // red
      '5ch 35723 55535 31143 0 0 35535 2800;p 1200;', // green
      '5ch 38550 41120 65535 0 0 35535 2400;p 1040;', // light blue
      '5ch 65535 61423 29041 0 0 35535 2400;p 1000;', // yellow
    ]);
  });

  it('"Vigor" flashes in eight colours, because the lamp is almost dark after each', () => {
    const ALMOST_DARK = '5ch 257 257 257 0 0 65535 25;p 50;';
    expect(listSteps('Vigor')).toEqual([
      '5ch 65535 10280 10280 0 0 65535 25;p 950;', // red
      ALMOST_DARK,
      '5ch 65535 30840 10280 0 0 65535 25;p 950;', // orange
      ALMOST_DARK,
      '5ch 65535 59110 10280 0 0 65535 25;p 950;', // yellow
      ALMOST_DARK,
      '5ch 10280 65535 10280 0 0 65535 25;p 950;', // green
      ALMOST_DARK,
      '5ch 10280 65535 51400 0 0 65535 25;p 950;', // turquoise
      ALMOST_DARK,
      '5ch 10280 25700 65535 0 0 65535 25;p 950;', // blue
      ALMOST_DARK,
      '5ch 30840 10280 65535 0 0 65535 25;p 950;', // violet
      ALMOST_DARK,
      '5ch 65535 10280 46260 0 0 65535 25;p 950;', // pink
      ALMOST_DARK,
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
    const steps = convertEffectCommand(findScene(label));
    const milliseconds = steps.reduce((total, { duration }) => total + duration, 0);
    expect(milliseconds / 60_000).toBe(minutes);
  });
});

it('scenes for air purifiers last as long as all their modes', () => {
  expect(purifierScenes.map(({ label, duration, commands }) => ({ label, duration, commands }))).toEqual([
    { label: 'good_morning', duration: 10, commands: 'rm 7 10;p 600000;' },
    { label: 'smoking', duration: 10, commands: 'rm 7 7;p 420000;rm 3 3;p 180000;' },
    { label: 'meeting', duration: 45, commands: 'rm 6 45;p 2700000;' },
    { label: 'home_way', duration: 60, commands: 'rm 7 10;p 600000;rm 3 50;p 3000000;' },
    { label: 'baby', duration: 60, commands: 'rm 6 60;p 3600000;' },
    { label: 'deodorizing', duration: 15, commands: 'rm 7 10;p 600000;rm 3 5;p 300000;' },
  ]);
});

function findScene(label: string) {
  const scene = scenes.find((candidate) => candidate.label === label);
  if (!scene) throw new Error(`There is no scene "${label}"`);
  return scene;
}

/** Returns the commands of a lamp's scene, with one text for each colour. */
function listSteps(label: string) {
  return findScene(label).commands.split(/(?=5ch)/);
}
