import type { UnknownAction } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import type { ListTimes, RecordTimes } from '#/core/changeTimes';
import { mapEntries } from '#/core/mapEntries';
import { sameData } from '#/core/sameData';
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
  type KeptName,
  type ListName,
  listNames,
  type Times,
} from '../document/homeLists';
import type { CloudConfiguration, SettingsPart } from '../document/settingsDocument';
import { keepLeftOut } from '../document/settingsRecords';
import { applyEffects } from './applyEffects';
import { checkDevices } from './checkDevices';
import { findFreeNumber, moveAside } from './freeNumbers';
import { withoutError } from './homeDocument';
import { readTimes } from './readTimes';
import { type AskedAt, findChanged, receiveList } from './receiveList';
import { getSettingsSync, settingsSyncActions } from './settingsSyncSlice';
import { scheduleMovedSignal } from './syncSignals';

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

/** All phones show the lists in the order that they have in the cloud. What another phone tells may have its own. */
const areSame = (
  name: KeptName,
  one: readonly object[],
  other: readonly object[],
  askedAt: AskedAt,
): boolean => (askedAt === undefined ? findChanged(name, one, other).length === 0 : sameData(one, other));

interface Given<L extends ListName> {
  /** Nothing if only its times are told. */
  list?: HomeLists[L];
  times?: ListTimes;
  askedAt: AskedAt;
}

function applyList<L extends Exclude<ListName, 'devices'>>(
  name: L,
  { list, times, askedAt }: Given<L>,
): void {
  const before = getState();
  const mine = homeLists[name].select(before);
  const { records, displaced } = receiveList<object>(name, { theirs: list, mine, times, askedAt });
  if (!areSame(name, records, mine, askedAt)) dispatch(replace[name](records as HomeLists[L]));
  if (!list || (name !== 'routines' && name !== 'timers')) return;
  const moves =
    name === 'routines'
      ? moveAside(displaced as Routine[], () => findFreeNumber(name), routineActions.addRoutine)
      : moveAside(displaced as Timer[], () => findFreeNumber(name), timerActions.addTimer);
  for (const move of moves) dispatch(scheduleMovedSignal({ kind: name, ...move }));
  checkDevices(name, { before, theirs: list, times, askedAt });
}

function applyDevices(
  { list, times, askedAt }: Required<Given<'devices'>>,
  setDevices: (devices: Record<string, DeviceRecord>) => UnknownAction,
): void {
  const state = getState();
  const mine = getDeviceList(state);
  const inCloud = byId('devices', list);
  const { records } = receiveList('devices', { theirs: list, mine, times, askedAt });
  // The cloud has yet to hear of those whose set-up has ended without it.
  const missing = mine.filter(
    ({ onBoardingError, localDeviceId }) => onBoardingError && !inCloud.has(localDeviceId),
  );
  const merged = [...records, ...missing].map((device) =>
    inCloud.has(device.localDeviceId) ? withoutError(device) : device,
  );

  // Devices on their way home have got new keys, which no document holds. One that is in a document all the
  // same was set up by another phone since then, unless it is being set up here at this moment.
  const joined = byId('devices', merged);
  const isSetUpRunning = getOnboardingMode(state) !== 'idle';
  const unfinished = getUnfinishedDevices(state).filter(
    ({ localDeviceId }) => isSetUpRunning || !joined.has(localDeviceId),
  );
  const inSetUp = byId('devices', unfinished);
  const home = [...joined.values()].filter(({ localDeviceId }) => !inSetUp.has(localDeviceId));
  if (areSame('devices', home, mine, askedAt)) return;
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

type Choices = ReturnType<typeof configurationOf>;

/** The app's own settings; what is not named stays. */
function applyConfiguration(
  { isAlexaLinked, isVanteriBlackSkinUser, ssid, music }: CloudConfiguration,
  times: ListTimes | undefined,
  askedAt: AskedAt,
): void {
  const mine = { id: CONFIGURATION_ID, ...configurationOf(getState()) };
  const theirs = {
    ...mine,
    isAlexaLinked: isAlexaLinked ?? mine.isAlexaLinked,
    isVanteriBlackSkinUser: isVanteriBlackSkinUser ?? mine.isVanteriBlackSkinUser,
    ssid: ssid || mine.ssid,
    music: music ? readMusic(music) : mine.music,
  };
  const [joined = mine] = receiveList('configuration', {
    ...{ theirs: [theirs], mine: [mine], times, askedAt },
  }).records;
  if (joined.isAlexaLinked !== mine.isAlexaLinked)
    dispatch(appActions.setIsAlexaLinkedWithoutSync(joined.isAlexaLinked));
  if (joined.isVanteriBlackSkinUser !== mine.isVanteriBlackSkinUser)
    dispatch(appActions.setIsVanteriBlackSkinUserState(joined.isVanteriBlackSkinUser));
  if (joined.ssid !== mine.ssid) dispatch(wifiActions.setWifiSsid(joined.ssid));
  if (sameData(joined.music, mine.music)) return;
  const { isMusicSyncEnabled: isEnabled, microphoneSensitivity: sensitivity, broadcastPort } = joined.music;
  dispatch(musicSyncActions.setCloudConfig({ isEnabled, sensitivity, broadcastPort }));
  dispatch(audioStreamConfigSignal({ port: broadcastPort }));
}

const readMusic = (music: NonNullable<CloudConfiguration['music']>): Choices['music'] => ({
  isMusicSyncEnabled: music.isMusicSyncEnabled ?? false,
  microphoneSensitivity: toSensitivity(music.microphoneSensitivity),
  broadcastPort: music.broadcastPort ?? MUSIC_SYNC_DEFAULT_NETWORK_PORT,
});

function applyLists(settings: SettingsPart, times: Times, askedAt: AskedAt): void {
  const { devices } = settings;
  const setDevices = askedAt === undefined ? deviceActions.setDevicesFromSocket : deviceActions.setDevices;
  if (devices) applyDevices({ list: devices, times: times.devices ?? {}, askedAt }, setDevices);
  for (const name of ['rooms', 'deviceGroups', 'routines', 'timers', 'automations'] as const)
    if (settings[name] || (times[name] && homeLists[name].savedApart))
      applyList(name, { list: settings[name], times: times[name], askedAt });
  if (times.effects) applyEffects(undefined, askedAt, times.effects);
}

/** Whoever knew when the rest was changed, and not how it is now, would keep its old state as the latest. */
const timeOfMusic = ({ parts = {} }: RecordTimes): RecordTimes => ({
  parts: mapEntries(parts, (time, part) => (part === 'music' ? time : undefined)),
});

/** What another phone has just changed; it may be a part of the document. */
export function applyReceivedSettings(settings: SettingsPart): void {
  const { music, times: given } = settings.configuration ?? {};
  const times = readTimes(given);
  keepLeftOut(getAccountToken(getState()), settings);
  applyLists(settings, times, undefined);
  if (music) applyConfiguration({ music }, mapEntries(times.configuration ?? {}, timeOfMusic), undefined);
}

/** The cloud's document, asked for at that time. Nothing speaks against what it does not name. */
export function applyCloudSettings(settings: SettingsPart, askedAt = Date.now()): void {
  const configuration = { ...settings.configuration };
  // Whoever had this phone before may have linked his voice assistant.
  if (getSettingsSync(getState()).readAt === 0) configuration.isAlexaLinked ??= false;
  const hasTimes = configuration.times !== undefined;
  // What it does not tell of what is saved apart, it has yet to hear.
  const times = { automations: {}, effects: {}, ...readTimes(configuration.times) };
  const unnamed = listNames.filter((name) => !settings[name]);
  const devices = (settings.devices ?? []).map(({ localDeviceId }) => localDeviceId);
  dispatch(settingsSyncActions.noteRead({ askedAt, unnamed, devices, hasTimes }));
  keepLeftOut(getAccountToken(getState()), settings);
  applyLists(settings, times, askedAt);
  applyConfiguration(configuration, times.configuration, askedAt);
}
