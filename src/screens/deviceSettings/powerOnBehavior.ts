import { useDeviceState } from '#/control/useDeviceState';
import { features } from '#/devices/products/features';

/** What a lamp does when its power returns. */
export const PowerOnOptions = { ON: 0, OFF: 1, LAST: 2 } as const;
export type PowerOnOptions = (typeof PowerOnOptions)[keyof typeof PowerOnOptions];

export const powerOnChoices = [
  { value: PowerOnOptions.ON, label: 'common:on', info: 'device:power_on:on_info' },
  { value: PowerOnOptions.OFF, label: 'common:off', info: 'device:power_on:off_info' },
  { value: PowerOnOptions.LAST, label: 'common:last_state', info: 'device:power_on:last_state_info' },
] as const;

export const usePowerOnBehavior = (localDeviceId: string) =>
  useDeviceState<PowerOnOptions>(localDeviceId, features.POWER_ON_BEHAVIOR, PowerOnOptions.ON);
