import { describe, expect, it } from 'vitest';
import { FULL, lampStep } from '../testing/scripts';
import { convertEffectCommand } from './effectCommands';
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
    const completeSteps = /^(5ch( \d+){7};p \d+;)+$/;
    const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);
    for (const { label, commands } of lampScenes) expect(commands, label).toMatch(completeSteps);
  });

  it('lasts as long as all its phases if it is for air purifiers', () => {
    const purifierScenes = scenes.filter(({ air_purifier }) => air_purifier);
    for (const { label, commands, duration = 0 } of purifierScenes) {
      // "rm" has the running mode and the length of the phase in minutes. "p" repeats the length in milliseconds.
      const phases = [...commands.matchAll(/rm \d (\d+);p (\d+);/g)];
      const minutes = sum(phases.map(([, length]) => Number(length)));
      const milliseconds = sum(phases.map(([, , length]) => Number(length)));
      expect({ minutes, milliseconds }, label).toEqual({
        minutes: duration,
        milliseconds: duration * 60_000,
      });
    }
  });
});

// Users know these scenes. If one is changed on purpose, its test has to change as well.
describe('the scene', () => {
  it('"Night Light" has a single colour', () => {
    const light = lampStep({ red: 9830, green: 3276, coldWhite: 1310, fade: 500, wait: 1000 });
    expect(findScene('Night Light').commands).toBe(light);
  });

  it('"Magic Mood" fades slowly from pink to blue, and is dimmed', () => {
    const pink = lampStep({
      red: 65_535,
      green: 27_242,
      blue: 53_456,
      brightness: 35_535,
      fade: 2400,
      wait: 1180,
    });
    const blue = lampStep({
      red: 30_326,
      green: 33_924,
      blue: 65_535,
      brightness: 35_535,
      fade: 2200,
      wait: 1110,
    });
    expect(findScene('Magic Mood').commands).toMatch(new RegExp(`^${pink}${blue}`));
  });

  it('"Vigor" flashes in eight colours, because the lamp is almost dark after each', () => {
    const steps = convertEffectCommand(findScene('Vigor'));

    const flash = { coldWhite: 0, warmWhite: 0, brightness: FULL, transition: 25, duration: 950 };
    const almostDark = { ...flash, red: 257, green: 257, blue: 257, duration: 50 };
    expect(steps).toMatchObject(Array.from({ length: 8 }, () => [flash, almostDark]).flat());
    const colors = new Set(steps.map(({ red, green, blue }) => `${red} ${green} ${blue}`));
    expect(colors.size).toBe(9); // with the dark one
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
    const durations = convertEffectCommand(findScene(label)).map(({ duration }) => duration);
    expect(sum(durations)).toBe(minutes * 60_000);
  });
});

function findScene(label: string) {
  const scene = scenes.find((candidate) => candidate.label === label);
  if (!scene) throw new Error(`There is no scene "${label}"`);
  return scene;
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
