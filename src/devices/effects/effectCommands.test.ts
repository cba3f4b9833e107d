import { describe, expect, it } from 'vitest';
import { convertAirPuvraScenarioCommand, convertEffectCommand, type EffectStep } from './effectCommands';

describe('the steps of a light effect', () => {
  const warmWhite = '5ch 0 0 0 0 65535 65535 500;p 1000;';
  const warmWhiteStep = {
    red: 0,
    green: 0,
    blue: 0,
    coldWhite: 0,
    warmWhite: 65535,
    brightness: 65535,
    transition: 500,
    duration: 1000,
  };

  it.each<[string, { commands: string; steps: Partial<EffectStep>[] }]>([
    ['one step', { commands: warmWhite, steps: [warmWhiteStep] }],
    ['several steps', { commands: warmWhite + warmWhite, steps: [warmWhiteStep, warmWhiteStep] }],
    ['no steps', { commands: '', steps: [] }],
    [
      'a step without the last semicolon',
      { commands: '5ch 0 0 0 0 65535 65535 500;p 1000', steps: [warmWhiteStep] },
    ],
    [
      'a step without a duration, which other apps leave out',
      { commands: '5ch 0 0 0 0 65535 65535 500;', steps: [{ ...warmWhiteStep, duration: 5000 }] },
    ],
    [
      'other commands, which other apps add',
      { commands: `s 1;${warmWhite}p 1;5ch 1 2;l 0;`, steps: [warmWhiteStep] },
    ],
  ])('are read from a script with %s', (_, { commands, steps }) => {
    expect(convertEffectCommand({ commands })).toMatchObject(steps);
  });

  it('have different keys', () => {
    const [first, second] = convertEffectCommand({ commands: warmWhite + warmWhite });

    expect(first?.key).not.toBe(second?.key);
  });
});

describe('the phases of a scenario', () => {
  it('have a mode and a duration in minutes', () => {
    const commands = 'rm 7 10;p 600000;rm 3 5;p 300000;';

    expect(convertAirPuvraScenarioCommand({ commands })).toMatchObject([
      { runningMode: 7, duration: 10 },
      { runningMode: 3, duration: 5 },
    ]);
  });

  it('are missing if the scenario has no script', () => {
    expect(convertAirPuvraScenarioCommand({})).toBeUndefined();
  });
});
