import type { DeviceState } from '../cloud/deviceLinks.ts';
import { type Behaviour, isColor, isOnOff, isPercentage } from './behaviour.ts';

/** A pump with a light. The fountain's settings, timers and other data are in records with their own REST paths. */
export const petFountain: Behaviour = {
  writableFields: { status: isOnOff, les: isOnOff, brightness: isPercentage, color: isColor },
  interruptingFields: [],
  withConsequences: (_state, change) => change,
  run: () => ({}),
  scene: () => ({}),
  describe: (state) => (state.status === 'on' ? 'running' : 'off'),
};

export const petFountainState: DeviceState = {
  status: 'on',
  les: 'off',
  brightness: { percentage: 50 },
  color: { red: 255, green: 255, blue: 255 },
};
