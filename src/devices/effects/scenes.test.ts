import { describe, expect, it } from 'vitest';
import type { Effect } from './effect';
import { convertAirPuvraScenarioCommand, convertEffectCommand } from './effectCommands';
import { scenes } from './effectsSlice';

const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);

describe('every built-in scene', () => {
  it('has its own id', () => {
    const ids = new Set(scenes.map(({ id }) => id));

    expect(ids.size).toBe(scenes.length);
  });

  it('keeps the id that routines and automations store', () => {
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

  it('fits into a device’s memory', () => {
    for (const { commands } of scenes) expect(commands.length).toBeLessThanOrEqual(600);
  });

  it('consists of complete steps if it is for lamps', () => {
    const completeSteps = /^(5ch( \d+){7};p \d+;)+$/;

    for (const { commands } of lampScenes) expect(commands).toMatch(completeSteps);
  });
});

describe('the built-in scene', () => {
  it('"Night Light" is a constant warm light', () => {
    expect(findScene('Night Light').commands).toBe('5ch 9830 3276 0 1310 0 65535 500;p 1000;');
  });

  it('"Magic Mood" is dimmed and fades between colours', () => {
    const firstStep = '5ch 65535 27242 53456 0 0 35535 2400;p 1180;';

    expect(findScene('Magic Mood').commands).toMatch(new RegExp(`^${firstStep}5ch 30326 33924 65535 `));
  });

  it('"Vigor" uses the whole memory of a device', () => {
    expect(findScene('Vigor').commands).toHaveLength(600);
  });

  it('"Fireplace" has a sound', () => {
    expect(findScene('Fireplace').sound?.title.en).toBe('Fire Crackling');
  });

  const MINUTE = 60_000;
  it.each([
    // If these were shorter, a lamp that has dimmed for the night would light up again.
    { label: 'Good morning', minutes: 24 * 60 },
    { label: 'Good evening', minutes: 24 * 60 },
    { label: 'Good night', minutes: 24 * 60 },
    { label: 'Yoga', minutes: 60 },
    { label: 'Pomodoro', minutes: 130 },
    { label: 'Pomodoro short', minutes: 30 },
  ])('$label repeats after $minutes minutes', ({ label, minutes }) => {
    const steps = convertEffectCommand(findScene(label));

    expect(steps.reduce((sum, { duration }) => sum + duration, 0)).toBe(minutes * MINUTE);
  });
});

describe('the built-in scenario', () => {
  it('"Smoking" takes 10 minutes', () => {
    expect(findScene('smoking')).toMatchObject({
      commands: 'rm 7 7;p 420000;rm 3 3;p 180000;',
      duration: 10,
    });
  });

  it('"Way home" starts in pet mode and continues in gust mode', () => {
    const [petMode, gustMode] = [7, 3];

    expect(convertAirPuvraScenarioCommand(findScene('home_way'))).toMatchObject([
      { runningMode: petMode, duration: 10 },
      { runningMode: gustMode, duration: 50 },
    ]);
  });
});

function findScene(label: string): Effect {
  return scenes.find((scene) => scene.label === label)!;
}
