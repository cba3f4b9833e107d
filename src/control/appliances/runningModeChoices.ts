import type { ComponentType } from 'react';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { RunningModes } from '#/devices/effects/runningModes';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { AutomaticMode, FanPowerLevel1, FanPowerLevel2, FanPowerLevel3, PetMode, SleepMode } from '#/icons';
import type { IconProps } from '#/icons/IconProps';

/** The last reported state of a purifier. For a group, these are the values that all members share. */
export interface RunningState {
  status?: unknown;
  /** 0 while the fan runs at a fixed level. Null if the members of a group differ. */
  runMode?: number | null;
  fanPower?: number;
  /** How long the pet mode runs, in minutes. */
  petTimer?: number;
}

type RunningModeKey =
  'fanPowerLevel1' | 'fanPowerLevel2' | 'fanPowerLevel3' | 'automaticMode' | 'sleepMode' | 'petMode';

export interface RunningModeChoice {
  key: RunningModeKey;
  /** The key of the mode's text in "air_puvra:running_modes". */
  runningMode: RunningModes;
  property: 'fanPower' | 'runMode';
  value: number;
  Icon: ComponentType<IconProps>;
}

/** In display order. */
export const runningModeChoices: readonly RunningModeChoice[] = (
  [
    ['fanPowerLevel1', RunningModes.LEVEL_1, 'fanPower', 1, FanPowerLevel1],
    ['fanPowerLevel2', RunningModes.LEVEL_2, 'fanPower', 2, FanPowerLevel2],
    ['fanPowerLevel3', RunningModes.LEVEL_3, 'fanPower', 3, FanPowerLevel3],
    ['automaticMode', RunningModes.AUTO_MODE, 'runMode', 1, AutomaticMode],
    ['sleepMode', RunningModes.SLEEP_MODE, 'runMode', 2, SleepMode],
    ['petMode', RunningModes.PET_MODE, 'runMode', 3, PetMode],
  ] as const
).map(([key, runningMode, property, value, Icon]) => ({ key, runningMode, property, value, Icon }));

const PET_MODE_MINUTES = 20;

const isOn = ({ status }: RunningState) => status === DevicePowerStatus.ON;

/**
 * Returns the current mode of a purifier, or undefined if it is off. A fan level only counts if no run mode is active.
 */
export const getActiveChoice = (state: RunningState): RunningModeChoice | undefined =>
  runningModeChoices.find(
    ({ property, value }) =>
      isOn(state) &&
      state[property] === value &&
      (property === 'runMode' || state.runMode === 0 || state.runMode === undefined),
  );

/**
 * Returns the fields to send together with the choice's own value, so that a single message also switches on a purifier
 * that is off. Returns null if it is unknown whether the purifier is on.
 */
export function getAdditionalFields(
  { property, key }: RunningModeChoice,
  { status, petTimer = PET_MODE_MINUTES }: RunningState,
): DeviceMessage | null {
  if (status !== DevicePowerStatus.ON && status !== DevicePowerStatus.OFF) return null;
  return {
    ...(property === 'fanPower' && { run_mode: 0 }),
    ...(key === 'petMode' && { pet_tm: petTimer }),
    ...(status === DevicePowerStatus.OFF && { status: DevicePowerStatus.ON }),
  };
}
