import { describe, expect, it } from 'vitest';
import { convertAirPuvraScenarioCommand, convertEffectCommand } from './effectCommands';

/**
 * In the script of a lamp, each step consists of two commands. "5ch" has red, green, blue, cold white, warm white, the
 * brightness and the length of the fade. "p" has the time until the next step. Times are in milliseconds.
 */
describe('the steps of a lamp’s script', () => {
  const script = '5ch 0 0 0 0 65535 65535 500;p 1000;';
  const step = {
    red: 0,
    green: 0,
    blue: 0,
    coldWhite: 0,
    warmWhite: 65535,
    brightness: 65535,
    transition: 500,
    duration: 1000,
  };

  it('have all values of the script, in its order', () => {
    const red = '5ch 65535 0 0 0 0 65535 500;p 1000;';
    expect(convertEffectCommand({ commands: script + red })).toMatchObject([
      step,
      { ...step, red: 65535, warmWhite: 0 },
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
      expect(convertEffectCommand({ commands: '5ch 0 0 0 0 65535 65535 500;p 1000' })).toMatchObject([step]);
    });

    it('take five seconds if the script doesn’t say how long', () => {
      expect(convertEffectCommand({ commands: '5ch 0 0 0 0 65535 65535 500;' })).toMatchObject([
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
