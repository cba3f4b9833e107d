import { describe, expect, it } from 'vitest';
import { convertAirPuvraScenarioCommand, convertEffectCommand } from './effectCommands';

/**
 * In the script of a lamp, each step consists of two commands. "5ch" has red, green, blue, cold white, warm white, the
 * brightness and the length of the fade. "p" has the time until the next step. Times are in milliseconds.
 */
describe('the steps of a lamp’s script', () => {
  const script = '5ch 1 2 3 4 5 6 7;p 8;';
  const step = {
    red: 1,
    green: 2,
    blue: 3,
    coldWhite: 4,
    warmWhite: 5,
    brightness: 6,
    transition: 7,
    duration: 8,
  };

  it('have all values of the script, in its order', () => {
    const longerStep = '5ch 1 2 3 4 5 6 7;p 1000;';
    expect(convertEffectCommand({ commands: script + longerStep })).toMatchObject([
      step,
      { ...step, duration: 1000 },
    ]);
  });

  it('have different keys, even if they look the same', () => {
    const [first, second] = convertEffectCommand({ commands: script + script });
    expect(first!.key).not.toBe(second!.key);
  });

  it('are missing if the script is empty', () => {
    expect(convertEffectCommand({ commands: '' })).toEqual([]);
  });

  describe('from another app', () => {
    it('are read without the last semicolon', () => {
      expect(convertEffectCommand({ commands: '5ch 1 2 3 4 5 6 7;p 8' })).toMatchObject([step]);
    });

    it('take five seconds if the script doesn’t say how long', () => {
      expect(convertEffectCommand({ commands: '5ch 1 2 3 4 5 6 7;' })).toMatchObject([
        { ...step, duration: 5000 },
      ]);
    });

    it('are read from among other commands, which are skipped', () => {
      const [switchOn, wait, incompleteStep, repeat] = ['s 1;', 'p 1;', '5ch 1 2;', 'l 0;'];
      const commands = switchOn + script + wait + incompleteStep + repeat;
      expect(convertEffectCommand({ commands })).toMatchObject([step]);
    });
  });
});

describe('the phases of an air purifier’s script', () => {
  it('have a running mode and a duration in minutes', () => {
    // Each phase gives its duration twice: in minutes after the mode, and in milliseconds.
    const commands = 'rm 7 10;p 600000;rm 3 5;p 300000;';
    expect(convertAirPuvraScenarioCommand({ commands })).toMatchObject([
      { runningMode: 7, duration: 10 },
      { runningMode: 3, duration: 5 },
    ]);
  });

  it('are missing if there is no script', () => {
    expect(convertAirPuvraScenarioCommand({})).toBeUndefined();
  });
});
