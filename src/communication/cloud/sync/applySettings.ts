import type { UnknownAction } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import type { ListTimes, RecordTimes } from '#/core/changeTimes';
import { isDeepEqual } from '#/core/isDeepEqual';
import { mapEntries } from '#/core/mapEntries';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import {
  type DeviceRecord,
  deviceActions,
  getDeviceList,
  getUnfinishedDevices,
} from '#/devices/devicesSlice';
import {
  audioStreamConfigSignal,
  MUSIC_SYNC_DEFAULT_NETWORK_PORT,
  musicSyncActions,
  toSensitivity,
} from '#/devices/effects/musicSyncSlice';
import { roomActions } from '#/devices/roomsSlice';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { useConnectionStore } from '../../connections/connectionStore';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { configurationOf } from '../document/configurationOf';
import {
  byId,
  CONFIGURATION_ID,
  type HomeLists,
  homeLists,
  type ListName,
  listNames,
  type SyncedListName,
  type Times,
} from '../document/homeLists';
import type { CloudConfiguration, SettingsPart } from '../document/settingsDocument';
import { keepLeftOut } from '../document/settingsRecords';
import { applyEffects } from './applyEffects';
import { checkDevices } from './checkDevices';
import { findFreeNumber, renumberRecords } from './freeNumbers';
import { withoutError } from './homeDocument';
import { readTimes } from './readTimes';
import { findChanged, type RequestedAt, receiveList } from './receiveList';
import { getSettingsSync, settingsSyncActions } from './settingsSyncSlice';
import { scheduleMovedSignal } from './syncSignals';

const keyedById = <R extends { id: string | number }>(records: R[]): Record<R['id'], R> =>
  Object.fromEntries(records.map((record) => [record.id, record])) as Record<R['id'], R>;

/** These actions must not start an upload, or two phones would echo each other for ever. */
const replace: { [L in Exclude<ListName, 'devices'>]: (records: HomeLists[L]) => UnknownAction } = {
  rooms: roomActions.setRooms,
  deviceGroups: deviceGroupActions.setDeviceGroups,
  routines: (routines) => routineActions.setRoutines(keyedById(routines)),
  timers: (timers) => timerActions.setTimers(keyedById(timers)),
  automations: (automations) => automationActions.setAutomations(keyedById(automations)),
};

/**
 * The order counts only in lists from the cloud, because all phones use the cloud's order. Other phones may send the
 * records in a different order.
 */
const areSame = (
  name: SyncedListName,
  one: readonly object[],
  other: readonly object[],
  requestedAt: RequestedAt,
): boolean =>
  requestedAt === undefined ? findChanged(name, one, other).length === 0 : isDeepEqual(one, other);

interface ReceivedList<L extends ListName> {
  /** Missing if only the times have arrived. */
  list?: HomeLists[L];
  times?: ListTimes;
  requestedAt: RequestedAt;
}

function applyList<L extends Exclude<ListName, 'devices'>>(
  name: L,
  { list, times, requestedAt }: ReceivedList<L>,
): void {
  const before = getState();
  const mine = homeLists[name].select(before);
  const { records, displaced } = receiveList<object>(name, {
    theirs: list,
    mine,
    times,
    requestedAt,
  });
  if (!areSame(name, records, mine, requestedAt)) dispatch(replace[name](records as HomeLists[L]));
  if (!list || (name !== 'routines' && name !== 'timers')) return;
  const moves =
    name === 'routines'
      ? renumberRecords(displaced as Routine[], () => findFreeNumber(name), routineActions.addRoutine)
      : renumberRecords(displaced as Timer[], () => findFreeNumber(name), timerActions.addTimer);
  for (const move of moves) dispatch(scheduleMovedSignal({ kind: name, ...move }));
  checkDevices(name, { before, theirs: list, times, requestedAt });
}

function applyDevices(
  { list, times, requestedAt }: Required<ReceivedList<'devices'>>,
  setDevices: (devices: Record<string, DeviceRecord>) => UnknownAction,
): void {
  const state = getState();
  const mine = getDeviceList(state);
  const inCloud = byId('devices', list);
  const { records } = receiveList('devices', { theirs: list, mine, times, requestedAt });
  // Keep devices that were set up while the cloud was out of reach. They aren't in its list yet.
  const missing = mine.filter(
    ({ onBoardingError, localDeviceId }) => onBoardingError && !inCloud.has(localDeviceId),
  );
  const merged = [...records, ...missing].map((device) =>
    inCloud.has(device.localDeviceId) ? withoutError(device) : device,
  );

  // Keep this phone's version of devices whose setup isn't complete here, because only this phone has their new keys.
  // But if no setup is running and a received list contains the device, another phone has set it up in the meantime.
  const mergedById = byId('devices', merged);
  const isSetUpRunning = getOnboardingMode(state) !== 'idle';
  const unfinished = getUnfinishedDevices(state).filter(
    ({ localDeviceId }) => isSetUpRunning || !mergedById.has(localDeviceId),
  );
  const inSetUp = byId('devices', unfinished);
  const home = [...mergedById.values()].filter(({ localDeviceId }) => !inSetUp.has(localDeviceId));
  if (areSame('devices', home, mine, requestedAt)) return;
  const devices = Object.fromEntries(
    [...home, ...unfinished].map((device) => [device.localDeviceId, device]),
  );
  dispatch(setDevices(devices));
  for (const { localDeviceId } of mine) if (!Object.hasOwn(devices, localDeviceId)) forget(localDeviceId);
}

/** Forgets a device that another phone has removed. Nothing is sent to the device, because that phone resets it. */
function forget(localDeviceId: string): void {
  useConnectionStore.getState().removeConnection(localDeviceId);
  useDeviceStateStore.getState().removeDeviceState(localDeviceId);
}

type Configuration = ReturnType<typeof configurationOf>;

/** Missing fields stay as they are. */
function applyConfiguration(
  { isAlexaLinked, isVanteriBlackSkinUser, ssid, music }: CloudConfiguration,
  times: ListTimes | undefined,
  requestedAt: RequestedAt,
): void {
  const mine = { id: CONFIGURATION_ID, ...configurationOf(getState()) };
  const theirs = {
    ...mine,
    isAlexaLinked: isAlexaLinked ?? mine.isAlexaLinked,
    isVanteriBlackSkinUser: isVanteriBlackSkinUser ?? mine.isVanteriBlackSkinUser,
    ssid: ssid || mine.ssid,
    music: music ? readMusic(music) : mine.music,
  };
  const [merged = mine] = receiveList('configuration', {
    ...{ theirs: [theirs], mine: [mine], times, requestedAt },
  }).records;
  if (merged.isAlexaLinked !== mine.isAlexaLinked)
    dispatch(appActions.setIsAlexaLinkedWithoutSync(merged.isAlexaLinked));
  if (merged.isVanteriBlackSkinUser !== mine.isVanteriBlackSkinUser)
    dispatch(appActions.setIsVanteriBlackSkinUserState(merged.isVanteriBlackSkinUser));
  if (merged.ssid !== mine.ssid) dispatch(wifiActions.setWifiSsid(merged.ssid));
  if (isDeepEqual(merged.music, mine.music)) return;
  const { isMusicSyncEnabled: isEnabled, microphoneSensitivity: sensitivity, broadcastPort } = merged.music;
  dispatch(musicSyncActions.setCloudConfig({ isEnabled, sensitivity, broadcastPort }));
  dispatch(audioStreamConfigSignal({ port: broadcastPort }));
}

const readMusic = (music: NonNullable<CloudConfiguration['music']>): Configuration['music'] => ({
  isMusicSyncEnabled: music.isMusicSyncEnabled ?? false,
  microphoneSensitivity: toSensitivity(music.microphoneSensitivity),
  broadcastPort: music.broadcastPort ?? MUSIC_SYNC_DEFAULT_NETWORK_PORT,
});

function applyLists(settings: SettingsPart, times: Times, requestedAt: RequestedAt): void {
  const { devices } = settings;
  const setDevices =
    requestedAt === undefined ? deviceActions.setDevicesFromSocket : deviceActions.setDevices;
  if (devices) applyDevices({ list: devices, times: times.devices ?? {}, requestedAt }, setDevices);
  for (const name of ['rooms', 'deviceGroups', 'routines', 'timers', 'automations'] as const)
    if (settings[name] || (times[name] && homeLists[name].savedSeparately))
      applyList(name, { list: settings[name], times: times[name], requestedAt });
  if (times.effects) applyEffects(undefined, requestedAt, times.effects);
}

/**
 * Keeps only the change time of the music settings, because no other settings are accepted from another phone. With the
 * time of a setting but not its value, this phone's old value would count as the latest.
 */
const timeOfMusic = ({ parts = {} }: RecordTimes): RecordTimes => ({
  parts: mapEntries(parts, (time, part) => (part === 'music' ? time : undefined)),
});

/** Applies settings that another phone has just changed. */
export function applyReceivedSettings(settings: SettingsPart): void {
  const { music, times: given } = settings.configuration ?? {};
  const times = readTimes(given);
  keepLeftOut(getAccountToken(getState()), settings);
  applyLists(settings, times, undefined);
  if (music) applyConfiguration({ music }, mapEntries(times.configuration ?? {}, timeOfMusic), undefined);
}

/** Missing lists stay as they are. */
export function applyCloudSettings(settings: SettingsPart, requestedAt = Date.now()): void {
  const configuration = { ...settings.configuration };
  // On the first read after a login, a missing `isAlexaLinked` counts as false, because the stored value may be from
  // the phone's previous user.
  if (getSettingsSync(getState()).readAt === 0) configuration.isAlexaLinked ??= false;
  const hasTimes = configuration.times !== undefined;
  // Without these empty defaults, the app wouldn't notice that the document lacks the times of automations or effects.
  const times = { automations: {}, effects: {}, ...readTimes(configuration.times) };
  const unnamed = listNames.filter((name) => !settings[name]);
  const devices = (settings.devices ?? []).map(({ localDeviceId }) => localDeviceId);
  dispatch(settingsSyncActions.noteRead({ requestedAt, unnamed, devices, hasTimes }));
  keepLeftOut(getAccountToken(getState()), settings);
  applyLists(settings, times, requestedAt);
  applyConfiguration(configuration, times.configuration, requestedAt);
}
