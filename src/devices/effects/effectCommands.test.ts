import { expect, it } from 'vitest';
import { convertAirPuvraScenarioCommand, convertEffectCommand } from './effectCommands';

const white = '5ch 0 0 0 0 65535 65535 500;p 1000;';
const whiteStep = {
  red: 0,
  green: 0,
  blue: 0,
  coldWhite: 0,
  warmWhite: 65535,
  brightness: 65535,
  transition: 500,
  duration: 1000,
};

it.each([
  [white, [whiteStep]],
  [white.slice(0, -1), [whiteStep]],
  [white + white, [whiteStep, whiteStep]],
  ['', []],
  // Written by other clients.
  ['5ch 0 0 0 0 65535 65535 500;', [{ ...whiteStep, duration: 5000 }]],
  [`s 1;${white}p 1;5ch 1 2;l 0;`, [whiteStep]],
])('reads the steps of "%s"', (commands, steps) => {
  const read = convertEffectCommand({ commands });
  expect(read).toMatchObject(steps);
  expect(new Set(read.map(({ key }) => key)).size).toBe(steps.length);
});

it('reads the phases of a scenario', () => {
  expect(convertAirPuvraScenarioCommand({ commands: 'rm 7 7;p 420000;rm 3 3;p 180000;' })).toMatchObject([
    { runningMode: 7, duration: 7 },
    { runningMode: 3, duration: 3 },
  ]);
  expect(convertAirPuvraScenarioCommand({})).toBeUndefined();
});
