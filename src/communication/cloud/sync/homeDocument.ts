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
 * Returns the user's home from the store, without the automations. Lists that the cloud hasn't sent yet are left out
 * while they are empty and unchanged here. An empty list would delete the one in the cloud.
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

/** Removes the error that marks a device as missing from the cloud. */
export const withoutError = ({ onBoardingError: _solved, ...device }: DeviceRecord): DeviceRecord => device;
export const withoutErrors = (devices: DeviceRecord[]): DeviceRecord[] =>
  devices.some(({ onBoardingError }) => onBoardingError) ? devices.map(withoutError) : devices;

/** Returns the home to upload. The upload adds devices that the cloud lacked, so their errors are removed. */
export const savedHomeOf = (state: StoreState): Home => {
  const home = homeOf(state);
  return home.devices ? { ...home, devices: withoutErrors(home.devices) } : home;
};
