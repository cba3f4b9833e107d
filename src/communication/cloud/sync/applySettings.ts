import type { UnknownAction } from '@reduxjs/toolkit';
import { appActions } from '#/core/appSlice';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, deviceActions, getAllDevices, getDeviceList } from '#/devices/devicesSlice';
import {
  audioStreamConfigSignal,
  MUSIC_SYNC_DEFAULT_NETWORK_PORT,
  musicSyncActions,
  toSensitivity,
} from '#/devices/effects/musicSyncSlice';
import { roomActions } from '#/devices/roomsSlice';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import type { CloudConfiguration, SettingsPart } from '../api/settingsDocument';
import { musicOf } from './configurationOf';
import { withoutError } from './homeDocument';
import { byId, type HomeLists, homeLists, type ListName } from './homeLists';
import { isOwnChoice, withOwnChanges } from './ownChanges';
import { getSettingsSync } from './settingsSyncSlice';

const keyedById = <R extends { id: string | number }>(records: R[]): Record<R['id'], R> =>
  Object.fromEntries(records.map((record) => [record.id, record])) as Record<R['id'], R>;

/** None of these sends anything to the cloud, or two phones would echo each other for ever. */
const replace: { [L in Exclude<ListName, 'devices'>]: (records: HomeLists[L]) => UnknownAction } = {
  rooms: roomActions.setRooms,
  deviceGroups: deviceGroupActions.setDeviceGroups,
  routines: (routines) => routineActions.setRoutines(keyedById(routines)),
  timers: (timers) => timerActions.setTimers(keyedById(timers)),
  automations: (automations) => automationActions.setAutomations(keyedById(automations)),
};

/** The same records with the same content, in whatever order. */
function areSameRecords(name: ListName, one: readonly object[], other: readonly object[]): boolean {
  const others = byId(name, other);
  const ones = byId(name, one);
  return ones.size === others.size && [...ones].every(([id, record]) => sameData(record, others.get(id)));
}

function applyList<L extends Exclude<ListName, 'devices'>>(name: L, theirs: HomeLists[L] | undefined): void {
  if (!theirs) return;
  const mine = homeLists[name].select(getState());
  const merged = withOwnChanges<object>(name, theirs, mine, getSettingsSync(getState()).unsent[name]);
  if (!areSameRecords(name, merged, mine)) dispatch(replace[name](merged as HomeLists[L]));
}

/** Devices whose set-up ended without the cloud hearing of them. */
export function missingInCloud(theirs: readonly DeviceRecord[]): DeviceRecord[] {
  const known = byId('devices', theirs);
  return getDeviceList(getState()).filter(
    ({ onBoardingError, localDeviceId }) => onBoardingError && !known.has(localDeviceId),
  );
}

function applyDevices(
  theirs: DeviceRecord[] | undefined,
  setDevices: (devices: Record<string, DeviceRecord>) => UnknownAction,
): void {
  if (!theirs) return;
  const state = getState();
  const mine = getDeviceList(state);
  const known = byId('devices', theirs);
  const merged = [
    ...withOwnChanges('devices', theirs, mine, getSettingsSync(state).unsent.devices),
    ...missingInCloud(theirs),
  ].map((device) => (known.has(device.localDeviceId) ? withoutError(device) : device));

  // A set-up has just given its device new keys, which no document holds.
  const isSetUpRunning = getOnboardingMode(state) !== 'idle';
  const unfinished = isSetUpRunning
    ? getAllDevices(state).filter((device) => !device.onboardingComplete)
    : [];
  const inSetUp = byId('devices', unfinished);
  const home = [...byId('devices', merged).values()].filter(
    ({ localDeviceId }) => !inSetUp.has(localDeviceId),
  );
  if (areSameRecords('devices', home, mine)) return;
  const devices = Object.fromEntries(
    [...home, ...unfinished].map((device) => [device.localDeviceId, device]),
  );
  dispatch(setDevices(devices));
  for (const { localDeviceId } of mine) if (!Object.hasOwn(devices, localDeviceId)) forget(localDeviceId);
}

/** Another phone has removed the device, and told it whatever there was to tell. */
function forget(localDeviceId: string): void {
  useConnectionStore.getState().removeConnection(localDeviceId);
  useDeviceStateStore.getState().removeDeviceState(localDeviceId);
}

function applyMusic(music: CloudConfiguration['music']): void {
  const state = getState();
  if (!music || isOwnChoice(getSettingsSync(state).unsent, 'music')) return;
  const { isMusicSyncEnabled, microphoneSensitivity, broadcastPort } = music;
  if (sameData({ isMusicSyncEnabled, microphoneSensitivity, broadcastPort }, musicOf(state))) return;
  dispatch(
    musicSyncActions.setCloudConfig({
      isEnabled: isMusicSyncEnabled ?? false,
      sensitivity: toSensitivity(microphoneSensitivity),
      broadcastPort: broadcastPort ?? MUSIC_SYNC_DEFAULT_NETWORK_PORT,
    }),
  );
  dispatch(audioStreamConfigSignal({ port: broadcastPort }));
}

function applyLists(settings: SettingsPart): void {
  applyList('rooms', settings.rooms);
  applyList('deviceGroups', settings.deviceGroups);
  applyList('routines', settings.routines);
  applyList('timers', settings.timers);
  applyList('automations', settings.automations);
}

/** What another phone has just changed; it may be a part of the document. */
export function applyReceivedSettings(settings: SettingsPart): void {
  applyDevices(settings.devices, deviceActions.setDevicesFromSocket);
  applyLists(settings);
  applyMusic(settings.configuration?.music);
}

/** The cloud's document wins, but for what the user changed here and the cloud has not heard of yet. */
export function applyCloudSettings(settings: SettingsPart): void {
  applyDevices(settings.devices, deviceActions.setDevices);
  applyLists(settings);
  const { isAlexaLinked, isVanteriBlackSkinUser, ssid, music } = settings.configuration ?? {};
  const { unsent } = getSettingsSync(getState());
  if (isAlexaLinked !== undefined && !isOwnChoice(unsent, 'isAlexaLinked')) {
    dispatch(appActions.setIsAlexaLinkedWithoutSync(isAlexaLinked));
  }
  if (isVanteriBlackSkinUser !== undefined && !isOwnChoice(unsent, 'isVanteriBlackSkinUser')) {
    dispatch(appActions.setIsVanteriBlackSkinUserState(isVanteriBlackSkinUser));
  }
  if (ssid) dispatch(wifiActions.setWifiSsid(ssid));
  applyMusic(music);
}
