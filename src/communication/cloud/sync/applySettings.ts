import type { UnknownAction } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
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
import { configurationOf } from './configurationOf';
import { withoutError } from './homeDocument';
import {
  byId,
  CONFIGURATION_ID,
  type HomeLists,
  homeLists,
  keptNames,
  type ListName,
  listNames,
} from './homeLists';
import { areSameRecords, findChanged, receiveList } from './receiveList';
import { isAnnouncement, repeatRevision, takeKnown } from './revisions';
import type { CloudConfiguration, SettingsPart } from './settingsDocument';
import { keepLeftOut } from './settingsRecords';
import { getSettingsSync, hasUnsavedChanges } from './settingsSyncSlice';
import {
  routineChangedSignal,
  saveUnsafeSignal,
  scheduleMovedSignal,
  scheduleOverruledSignal,
} from './syncSignals';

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

function applyList<L extends Exclude<ListName, 'devices'>>(
  name: L,
  theirs: HomeLists[L] | undefined,
  { askedAt, known }: Origin,
): void {
  if (!theirs) return;
  const mine = homeLists[name].select(getState()) as HomeLists[L];
  const own = Object.keys(getSettingsSync(getState()).claims[name] ?? {});
  const { records, moves, contested } = receiveList<object>(name, theirs, mine, {
    askedAt,
    known: known?.[name],
  });
  if (!areSameRecords(name, records, mine)) dispatch(replace[name](records as HomeLists[L]));
  if (name !== 'routines' && name !== 'timers') return;
  for (const move of moves) dispatch(scheduleMovedSignal({ kind: name, ...move }));
  tellOverruled(name, mine, own);
  // Also what nobody had heard of: another phone takes a timer that it doesn't know off the devices.
  tellOverruled(name, theirs, name === 'timers' ? own : contested, true);
  if (name === 'routines')
    for (const id of findChanged(name, mine, records)) dispatch(routineChangedSignal(Number(id)));
}

/** Devices may have got some schedules as they stand in that list, or lost them if it lacks them. */
function tellOverruled(
  kind: 'routines' | 'timers',
  list: readonly object[],
  ids: readonly string[],
  isOwn = false,
): void {
  const [before, now] = [byId(kind, list), byId(kind, homeLists[kind].select(getState()))];
  for (const id of ids) {
    const overruled = before.get(id) as (Routine & Timer) | undefined;
    if (!sameData(overruled, now.get(id)))
      dispatch(scheduleOverruledSignal({ kind, id: Number(id), overruled, isOwn }));
  }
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
  { askedAt, known }: Origin,
  setDevices: (devices: Record<string, DeviceRecord>) => UnknownAction,
): void {
  if (!theirs) return;
  const state = getState();
  const mine = getDeviceList(state);
  const inCloud = byId('devices', theirs);
  const { records } = receiveList('devices', theirs, mine, { askedAt, known: known?.devices });
  const merged = [...records, ...missingInCloud(theirs)].map((device) =>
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

type Choices = ReturnType<typeof configurationOf>;

/** The app's own settings; what is not named stays. */
function applyConfiguration(
  { isAlexaLinked, isVanteriBlackSkinUser, ssid, music }: CloudConfiguration,
  { askedAt }: Origin,
): void {
  const mine = { id: CONFIGURATION_ID, ...configurationOf(getState()) };
  const theirs = {
    ...mine,
    isAlexaLinked: isAlexaLinked ?? mine.isAlexaLinked,
    isVanteriBlackSkinUser: isVanteriBlackSkinUser ?? mine.isVanteriBlackSkinUser,
    ssid: ssid || mine.ssid,
    music: music ? readMusic(music) : mine.music,
  };
  const [joined = mine] = receiveList('configuration', [theirs], [mine], { askedAt }).records;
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

/** Where settings come from, as far as that says something about this phone's own changes. */
interface Origin {
  askedAt?: number;
  known?: SettingsPart;
}

function applyLists(settings: SettingsPart, origin: Origin): void {
  applyList('rooms', settings.rooms, origin);
  applyList('deviceGroups', settings.deviceGroups, origin);
  applyList('routines', settings.routines, origin);
  applyList('timers', settings.timers, origin);
  applyList('automations', settings.automations, origin);
}

/** What another phone has just changed; it may be a part of the document. */
export function applyReceivedSettings(settings: SettingsPart): void {
  if (isAnnouncement(settings)) return;
  keepLeftOut(getAccountToken(getState()), settings);
  const origin: Origin = { known: takeKnown() };
  applyDevices(settings.devices, origin, deviceActions.setDevicesFromSocket);
  applyLists(settings, origin);
  const { music } = settings.configuration ?? {};
  if (music) applyConfiguration({ music }, origin);
  repeatRevision(settings);
  // The cloud has the same lists by now. What they lack, it lacks.
  if (hasUnsavedChanges(getState(), keptNames)) dispatch(saveUnsafeSignal());
}

/** The cloud's document, asked for at that time. Nothing speaks against what it does not name. */
export function applyCloudSettings(settings: SettingsPart, askedAt = Date.now()): void {
  const origin: Origin = { askedAt };
  keepLeftOut(getAccountToken(getState()), settings);
  for (const name of listNames) {
    const mine = homeLists[name].select(getState());
    if (!settings[name]) receiveList(name, mine, mine, { askedAt });
  }
  applyDevices(settings.devices, origin, deviceActions.setDevices);
  applyLists(settings, origin);
  applyConfiguration(settings.configuration ?? {}, origin);
}
