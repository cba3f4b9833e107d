import { describe, expect, it } from 'vitest';
import { convertEffectCommand } from '#/devices/effects/effectCommands';
import { scenes } from '#/devices/effects/effectsSlice';
import { createStep as createTestStep } from '../testing/effectSteps';
import { createStep, getStepColor, toCommands, toShownChannels, toStoredChannels } from './effectSteps';

it('writes every light scene exactly as it was read', () => {
  const lampScenes = scenes.filter(({ air_purifier }) => !air_purifier);

  for (const scene of lampScenes) expect(toCommands(convertEffectCommand(scene))).toBe(scene.commands);
});

describe('the 16-bit channels of a device', () => {
  it('are shown from 0 to 255 for colours, and in percent for whites', () => {
    const nightLight = createTestStep('night light', { red: 9830, green: 3276, coldWhite: 1310 });

    expect(toShownChannels(nightLight)).toEqual({ red: 38, green: 13, blue: 0, coldWhite: 2, warmWhite: 0 });
  });

  it('are calculated from the values that the user enters', () => {
    expect(toStoredChannels({ green: 128, warmWhite: 50 })).toEqual({ green: 32_896, warmWhite: 32_768 });
  });
});

describe('the colour in which a step is shown', () => {
  const FULL = 65_535;

  it.each([
    ['warm white', { channels: { warmWhite: FULL }, color: '#ffdc96' }],
    ['cold white', { channels: { coldWhite: FULL }, color: '#ffffff' }],
    ['red mixed with some white', { channels: { red: FULL, warmWhite: 16_384 }, color: '#ff6e4b' }],
    ['a night light', { channels: { red: 9830, green: 3276, coldWhite: 1310 }, color: '#2f170a' }],
  ])('is right for %s', (_, { channels, color }) => {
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
