import type { StoreState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, getDeviceList } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import type { HomeLists } from '../document/homeLists';
import { getSettingsSync, hasUnsavedChanges } from './settingsSyncSlice';

type Home = Partial<Omit<HomeLists, 'automations'>>;

/**
 * The user's home as the store holds it, without the automations. A list that the cloud has not told
 * yet stays out while there is nothing to say: an empty one would delete what may be there.
 */
export function homeOf(state: StoreState): Home {
  const home: Home = {
    rooms: getRooms(state),
    devices: getDeviceList(state),
    deviceGroups: getDeviceGroups(state),
    routines: getRoutines(state),
    timers: getTimers(state),
  };
  for (const name of getSettingsSync(state).unnamed)
    if (name !== 'automations' && home[name]?.length === 0 && !hasUnsavedChanges(state, [name]))
      delete home[name];
  return home;
}

/** Once the cloud has a device, nothing is wrong with it any more. */
export const withoutError = ({ onBoardingError: _solved, ...device }: DeviceRecord): DeviceRecord => device;
export const withoutErrors = (devices: DeviceRecord[]): DeviceRecord[] =>
  devices.some(({ onBoardingError }) => onBoardingError) ? devices.map(withoutError) : devices;

/** The home as it is once the cloud has it. */
export const savedHomeOf = (state: StoreState): Home => {
  const home = homeOf(state);
  return home.devices ? { ...home, devices: withoutErrors(home.devices) } : home;
};
