import { describe, expect, it } from 'vitest';
import { convertEffectCommand } from '#/devices/effects/effectCommands';
import { lampScenes } from '#/devices/effects/lampScenes';
import { FULL } from '#/devices/testing/scripts';
import { createStep as createTestStep } from '../testing/effectSteps';
import { createStep, getStepColor, toCommands, toShownChannels, toStoredChannels } from './effectSteps';

it.each(lampScenes)(
  'the script of the scene "$label" stays the same if it is parsed and written again',
  (scene) => {
    expect(toCommands(convertEffectCommand(scene))).toBe(scene.commands);
  },
);

// The channels of a lamp range from 0 to `FULL`, which is 65535.
const [HALF, QUARTER, FIFTEEN_PERCENT, FIVE_PERCENT, TWO_PERCENT] = [
  32_768, 16_384, 9830, 3276, 1310,
] as const;

describe('the channels of a lamp', () => {
  it('are shown from 0 to 255 for colours, and in percent for whites', () => {
    const step = createTestStep('step', {
      red: FULL,
      green: FIVE_PERCENT,
      coldWhite: TWO_PERCENT,
      warmWhite: FULL,
    });
    expect(toShownChannels(step)).toEqual({
      red: 255,
      green: 13, // 5 % of 255
      blue: 0,
      coldWhite: 2,
      warmWhite: 100,
    });
  });

  it('are calculated from what the user enters', () => {
    expect(toStoredChannels({ green: 255, warmWhite: 50 })).toEqual({ green: FULL, warmWhite: HALF });
  });
});

describe('on the screen,', () => {
  it.each([
    ['warm white light looks yellowish', { channels: { warmWhite: FULL }, color: '#ffdc96' }],
    ['cold white light looks white', { channels: { coldWhite: FULL }, color: '#ffffff' }],
    [
      'red light with some white looks pale',
      { channels: { red: FULL, warmWhite: QUARTER }, color: '#ff6e4b' },
    ],
    [
      'a night light looks dark brown',
      { channels: { red: FIFTEEN_PERCENT, green: FIVE_PERCENT, coldWhite: TWO_PERCENT }, color: '#2f170a' },
    ],
  ])('%s', (_, { channels, color }) => {
    expect(getStepColor(createTestStep('step', channels))).toBe(color);
  });
});

describe('a new step', () => {
  it.each([
    ['colour lamps', { rgb_cwww: true }],
    ['the LED shield', { rgb: true }],
  ])('for %s has a colour, but no white', (_, families) => {
    const { red, green, blue, coldWhite, warmWhite } = createStep(families);

    expect(Math.min(red, green, blue)).toBeGreaterThan(0);
    expect({ coldWhite, warmWhite }).toEqual({ coldWhite: 0, warmWhite: 0 });
  });

  it('for white lamps has only whites', () => {
    const { red, green, blue, coldWhite, warmWhite } = createStep({ cwww: true });

    expect({ red, green, blue }).toEqual({ red: 0, green: 0, blue: 0 });
    expect(Math.min(coldWhite, warmWhite)).toBeGreaterThan(0);
  });
});
