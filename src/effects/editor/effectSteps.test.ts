/*
 * Checks the pure functions behind the editor's steps: the script written for a lamp, the
 * conversion between stored and displayed levels, the preview colour and the random start values.
 * Most cases spread a few levels over `darkStep`, so only the channels named in a case add light.
 */
import { describe, expect, it } from 'vitest';
import { convertEffectCommand } from '#/devices/effects/effectCommands';
import { darkStep } from '../testing/steps';
import { createStep, getStepColor, toCommands, toShownChannels, toStoredChannels } from './effectSteps';

// An effect is a list of steps, which a lamp shows one after the other. The lamp gets them as a script.

it('a script stays the same if it is parsed and written again', () => {
  // Each number is different, so two swapped fields would change the text. The order is red,
  // green, blue, cold white, warm white, brightness, transition, and the duration after `p`.
  const commands = '5ch 1 2 3 4 5 6 7;p 8;5ch 11 12 13 14 15 16 17;p 18;';
  expect(toCommands(convertEffectCommand({ commands }))).toBe(commands);
});

// Steps store the level of each channel as a number from 0 to 65535.
const FULL = 65_535;
const QUARTER = 16_384;
const HALF = 32_768;

describe('the levels of a step', () => {
  it('are shown from 0 to 255 for colours, and in percent for whites', () => {
    const step = { ...darkStep, red: FULL, green: HALF, coldWhite: HALF, warmWhite: FULL };
    // 32,768 / 257 is about 127.5, which rounds to 128, and 32,768 / 655.35 rounds to 50.
    // Brightness and the other fields of the step are dropped.
    expect(toShownChannels(step)).toEqual({ red: 255, green: 128, blue: 0, coldWhite: 50, warmWhite: 100 });
  });

  it('are stored again when the user changes them', () => {
    // Only the given channels are converted: 50 * 655.35 = 32,767.5, which rounds up to `HALF`.
    expect(toStoredChannels({ green: 255, warmWhite: 50 })).toEqual({ green: FULL, warmWhite: HALF });
  });
});

it.each([
  ['red and half as much green look orange', { levels: { red: FULL, green: HALF }, color: '#ff8000' }],
  ['cold white looks white', { levels: { coldWhite: FULL }, color: '#ffffff' }],
  ['warm white looks yellowish', { levels: { warmWhite: FULL }, color: '#ffdc96' }],
  ['red with half of the white looks white', { levels: { red: FULL, coldWhite: HALF }, color: '#ffffff' }],
  [
    'red with a quarter of the white looks pink',
    { levels: { red: FULL, coldWhite: QUARTER }, color: '#ff8080' },
  ],
])('in the preview of a step, %s', (_, { levels, color }) => {
  expect(getStepColor({ ...darkStep, ...levels })).toBe(color);
});

describe('a new step', () => {
  it.each([
    ['lamps with colours and whites', { rgb_cwww: true }],
    ['lamps with only colours', { rgb: true }],
  ])('for %s has a colour, but no white', (_, lamps) => {
    // `createStep` picks whites only for `cwww`, so `rgb_cwww` lamps start without them although
    // they have white channels.
    const { red, green, blue, coldWhite, warmWhite } = createStep(lamps);

    // The levels are random, so the test can only check that none is zero.
    expect(Math.min(red, green, blue)).toBeGreaterThan(0);
    expect({ coldWhite, warmWhite }).toEqual({ coldWhite: 0, warmWhite: 0 });
  });

  it('for lamps with only whites has white, but no colour', () => {
    const { red, green, blue, coldWhite, warmWhite } = createStep({ cwww: true });

    expect({ red, green, blue }).toEqual({ red: 0, green: 0, blue: 0 });
    expect(Math.min(coldWhite, warmWhite)).toBeGreaterThan(0);
  });
});
