import { describe, expect, it } from 'vitest';
import { FULL, lampStep, purifierPhase } from '../testing/scripts';
import type { Effect } from './effect';
import { convertEffectCommand, type EffectStep } from './effectCommands';
import { scenes } from './effectsSlice';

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
    // A step is a colour, "5ch" with seven values, and a pause, "p" with its length.
    const completeSteps = /^(5ch( \d+){7};p \d+;)+$/;
    const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);
    for (const { label, commands } of lampScenes) expect(commands, label).toMatch(completeSteps);
  });
});

describe('the built-in scene', () => {
  it('"Night Light" is a constant light: a little red, with some green and white', () => {
    const light = { red: percent(15), green: percent(5), coldWhite: percent(2) };
    expect(findScene('Night Light').commands).toBe(lampStep({ ...light, fade: 500, wait: 1000 }));
  });

  it('"Magic Mood" is dimmed to about half, and starts by fading from pink to blue', () => {
    const pink = channelsOf('#ff6ad0');
    const blue = channelsOf('#7684ff');
    const dimmed = { brightness: 35_535 }; // of 65535
    const [first, second] = convertEffectCommand(findScene('Magic Mood'));
    expect(first).toMatchObject({ ...pink, ...dimmed, transition: 2400, duration: 1180 });
    expect(second).toMatchObject({ ...blue, ...dimmed });
  });

  it('"Vigor" flashes in eight colours, and is almost dark after each', () => {
    const ALMOST_DARK = 257; // of 65535
    const describeStep = ({ red, green, blue }: EffectStep) =>
      Math.max(red, green, blue) === ALMOST_DARK ? 'dark' : 'colour';

    const steps = convertEffectCommand(findScene('Vigor')).map(describeStep);

    expect(steps.join(' ')).toBe(
      'colour dark colour dark colour dark colour dark colour dark colour dark colour dark colour dark',
    );
  });

  it('"Fireplace" has a sound', () => {
    expect(findScene('Fireplace').sound?.title.en).toBe('Fire Crackling');
  });

  it.each(['Good morning', 'Good evening', 'Good night'])(
    '"%s" repeats only after a day, so that its last light stays on',
    (label) => {
      expect(getMinutes(findScene(label))).toBe(24 * 60);
    },
  );

  it.each([
    ['Yoga', 60],
    ['Pomodoro', 130],
    ['Pomodoro short', 30],
  ])('"%s" takes %i minutes', (label, minutes) => {
    expect(getMinutes(findScene(label))).toBe(minutes);
  });
});

describe('the built-in scene for air purifiers', () => {
  it('"smoking" takes 10 minutes, most of them in pet mode', () => {
    expect(findScene('smoking')).toMatchObject({
      commands: purifierPhase({ mode: 'pet', minutes: 7 }) + purifierPhase({ mode: 'gust', minutes: 3 }),
      duration: 10,
    });
  });

  it('"home_way" takes an hour, most of it in gust mode', () => {
    expect(findScene('home_way')).toMatchObject({
      commands: purifierPhase({ mode: 'pet', minutes: 10 }) + purifierPhase({ mode: 'gust', minutes: 50 }),
      duration: 60,
    });
  });
});

function findScene(label: string): Effect {
  return scenes.find((scene) => scene.label === label)!;
}

/** Returns the value of a lamp's colour channel, which goes up to 65535. */
function percent(share: number): number {
  return Math.floor((share / 100) * FULL);
}

/** Converts a colour such as "#ff6ad0" to the values of a lamp's colour channels. */
function channelsOf(hexColor: string) {
  const channel = (start: number) => (Number.parseInt(hexColor.slice(start, start + 2), 16) * FULL) / 255;
  return { red: channel(1), green: channel(3), blue: channel(5) };
}

/** Returns how long a lamp's scene takes until it repeats. */
function getMinutes(scene: Effect): number {
  const milliseconds = convertEffectCommand(scene).reduce((sum, { duration }) => sum + duration, 0);
  return milliseconds / 60_000;
}
