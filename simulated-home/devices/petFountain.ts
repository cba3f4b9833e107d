import type { DeviceState } from '../cloud/deviceLinks.ts';
import { type Behaviour, isColor, isOnOff, isPercentage } from './behaviour.ts';

/** A pump with a light. What else it knows lies in the records of its own REST paths. */
export const petFountain: Behaviour = {
  writes: { status: isOnOff, les: isOnOff, brightness: isPercentage, color: isColor },
  interrupts: [],
  follow: (_state, change) => change,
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
