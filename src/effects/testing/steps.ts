import type { EffectStep } from '#/devices/effects/effectCommands';

/** The highest level of a colour, a white or the brightness. */
const FULL = 65_535;

/** A step of an effect that shows no light for a second, and has no fade. */
export const darkStep: EffectStep = {
  key: 'dark',
  red: 0,
  green: 0,
  blue: 0,
  coldWhite: 0,
  warmWhite: 0,
  brightness: FULL,
  transition: 0,
  duration: 1000,
};

export const redStep: EffectStep = { ...darkStep, key: 'red', red: FULL };
export const blueStep: EffectStep = { ...darkStep, key: 'blue', blue: FULL };
