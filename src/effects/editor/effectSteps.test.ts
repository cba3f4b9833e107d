import { describe, expect, it } from 'vitest';
import { convertEffectCommand, type EffectStep } from '#/devices/effects/effectCommands';
import { lampScenes } from '#/devices/effects/lampScenes';
import { createStep as createTestStep } from '../testing/effectSteps';
import { createStep, getStepColor, toCommands, toShownChannels, toStoredChannels } from './effectSteps';

/*
 * An effect is a list of steps, which a lamp shows one after the other. The lamp gets them as a script. Scenes are the
 * effects that come with the app.
 */

it.each(lampScenes)(
  'the script of the scene "$label" stays the same if it is parsed and written again',
  (scene) => {
    const parsedSteps = convertEffectCommand(scene);
    expect(toCommands(parsedSteps)).toBe(scene.commands);
  },
);

// Lamps store the level of each channel as a number from 0 to 65535.
const level = { '2 %': 1310, '5 %': 3276, '15 %': 9830, '25 %': 16_384, '50 %': 32_768, '100 %': 65_535 };

describe('the channels of a lamp', () => {
  it('are shown from 0 to 255 for colours, and in percent for whites', () => {
    const step = createStepWith({
      red: level['100 %'],
      green: level['5 %'],
      coldWhite: level['2 %'],
      warmWhite: level['100 %'],
    });
    expect(toShownChannels(step)).toEqual({
      red: 255,
      green: 13, // 5 % of 255
      blue: 0,
      coldWhite: 2,
      warmWhite: 100,
    });
  });

  it('are converted back to levels when the user changes them', () => {
    expect(toStoredChannels({ green: 255, warmWhite: 50 })).toEqual({
      green: level['100 %'],
      warmWhite: level['50 %'],
    });
  });
});

describe('in the preview of a step,', () => {
  it.each([
    ['warm white looks yellowish', { levels: { warmWhite: level['100 %'] }, color: '#ffdc96' }],
    ['cold white looks white', { levels: { coldWhite: level['100 %'] }, color: '#ffffff' }],
    // White light outshines colours: 50 % of it would already hide the red completely.
    [
      'red with 25 % warm white looks halfway between both',
      { levels: { red: level['100 %'], warmWhite: level['25 %'] }, color: '#ff6e4b' },
    ],
    [
      'a night light looks dark brown',
      { levels: { red: level['15 %'], green: level['5 %'], coldWhite: level['2 %'] }, color: '#2f170a' },
    ],
  ])('%s', (_, { levels, color }) => {
    expect(getStepColor(createStepWith(levels))).toBe(color);
  });
});

describe('a new step', () => {
  it.each([
    ['lamps with colours and whites', { rgb_cwww: true }],
    ['lamps with only colours', { rgb: true }],
  ])('for %s has a colour, but no white', (_, lamps) => {
    const { red, green, blue, coldWhite, warmWhite } = createStep(lamps);

    expect(Math.min(red, green, blue)).toBeGreaterThan(0);
    expect({ coldWhite, warmWhite }).toEqual({ coldWhite: 0, warmWhite: 0 });
  });

  it('for lamps with only whites has no colour', () => {
    const { red, green, blue, coldWhite, warmWhite } = createStep({ cwww: true });

    expect({ red, green, blue }).toEqual({ red: 0, green: 0, blue: 0 });
    expect(Math.min(coldWhite, warmWhite)).toBeGreaterThan(0);
  });
});

/** Returns a step in which all other channels are off. */
function createStepWith(levels: Partial<EffectStep>) {
  return createTestStep('step', levels);
}
