import { describe, expect, it } from 'vitest';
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
