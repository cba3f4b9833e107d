import { describe, expect, it } from 'vitest';
import { purifierPhase } from '../testing/scripts';
import { convertEffectCommand } from './effectCommands';
import { scenes } from './effectsSlice';

/*
 * A lamp's scene is a script of steps. "5ch" has red, green, blue, cold white, warm white, the brightness and the length
 * of the fade. "p" has the time until the next step. Times are in milliseconds.
 */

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
    for (const { label, commands } of scenes) expect(commands.length, label).toBeLessThanOrEqual(600);
  });

  it('consists of complete steps if it is for lamps', () => {
    const completeSteps = /^(5ch( \d+){7};p \d+;)+$/;
    const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);
    for (const { label, commands } of lampScenes) expect(commands, label).toMatch(completeSteps);
  });
});

// Users know these scenes. If one is changed on purpose, its test has to change as well.
describe('the scene', () => {
  it.each([
    ['"Night Light" has a single colour', 'Night Light', /^5ch 9830 3276 0 1310 0 65535 500;p 1000;$/],
    [
      '"Magic Mood" fades slowly from pink to blue, and is dimmed',
      'Magic Mood',
      /^5ch 65535 27242 53456 0 0 35535 2400;p 1180;5ch 30326 33924 65535 0 0 35535 /,
    ],
    [
      '"Vigor" flashes in eight colours, because the lamp is almost dark after each',
      'Vigor',
      /^(5ch \d{5} \d{5} \d{5} 0 0 65535 25;p 950;5ch 257 257 257 0 0 65535 25;p 50;){8}$/,
    ],
  ])('%s', (_, label, script) => {
    expect(findScene(label).commands).toMatch(script);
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
    const milliseconds = steps.reduce((sum, { duration }) => sum + duration, 0);
    expect(milliseconds).toBe(minutes * 60_000);
  });

  it('"smoking" cleans the air for 10 minutes, most of them in pet mode', () => {
    expect(findScene('smoking')).toMatchObject({
      commands: purifierPhase({ mode: 'pet', minutes: 7 }) + purifierPhase({ mode: 'gust', minutes: 3 }),
      duration: 10,
    });
  });

  it('"home_way" cleans the air for an hour, most of it in gust mode', () => {
    expect(findScene('home_way')).toMatchObject({
      commands: purifierPhase({ mode: 'pet', minutes: 10 }) + purifierPhase({ mode: 'gust', minutes: 50 }),
      duration: 60,
    });
  });
});

function findScene(label: string) {
  return scenes.find((scene) => scene.label === label)!;
}
