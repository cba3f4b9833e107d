import { getIsAlexaLinked, getIsVanteriBlackSkinUser } from '#/core/appSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, getDeviceList } from '#/devices/devicesSlice';
import {
  getIsMusicEnabled,
  getMusicSyncAudioStreamSensitivity,
  getMusicSyncBroadcastPort,
} from '#/devices/effects/musicSyncSlice';
import { getRooms } from '#/devices/roomsSlice';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import { getSsid } from '#/devices/wifiSlice';
import type { CloudConfiguration } from '../api/settingsDocument';

export const musicOf = (state: StoreState) => ({
  isMusicSyncEnabled: getIsMusicEnabled(state),
  microphoneSensitivity: getMusicSyncAudioStreamSensitivity(state),
  broadcastPort: getMusicSyncBroadcastPort(state),
});

export const configurationOf = (state: StoreState): CloudConfiguration => ({
  isAlexaLinked: getIsAlexaLinked(state),
  isVanteriBlackSkinUser: getIsVanteriBlackSkinUser(state),
  locale: 'de|en',
  ssid: getSsid(state),
  music: musicOf(state),
});

/** The user's home as the store holds it, without the automations. */
export const homeOf = (state: StoreState) => ({
  rooms: getRooms(state),
  routines: getRoutines(state),
  timers: getTimers(state),
  deviceGroups: getDeviceGroups(state),
  devices: getDeviceList(state),
});

/** Once the cloud has a device, nothing is wrong with it any more. */
export const withoutError = ({ onBoardingError: _solved, ...device }: DeviceRecord): DeviceRecord => device;
export const withoutErrors = (devices: DeviceRecord[]): DeviceRecord[] =>
  devices.some(({ onBoardingError }) => onBoardingError) ? devices.map(withoutError) : devices;
