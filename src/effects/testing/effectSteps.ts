import type { EffectStep } from '#/devices/effects/effectCommands';

const FULL = 65_535;

/** Returns a step that shows one colour for a second, without a fade. */
export const createStep = (key: string, fields: Partial<EffectStep> = {}): EffectStep => ({
  key,
  red: 0,
  green: 0,
  blue: 0,
  coldWhite: 0,
  warmWhite: 0,
  brightness: FULL,
  transition: 0,
  duration: 1000,
  ...fields,
});

export const red = createStep('red', { red: FULL });
export const blue = createStep('blue', { blue: FULL });
