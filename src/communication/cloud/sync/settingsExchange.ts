import { getAccountToken, getProfile } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { ownEntry } from '#/core/ownEntry';
import { describeFailure } from '#/core/requests/request';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceGroupActions, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { deviceActions, getDeviceList, getDevices } from '#/devices/devicesSlice';
import { homeActions } from '#/devices/homeSlice';
import { getRooms, roomActions } from '#/devices/roomsSlice';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { connectionTimes } from '../../connectionTimes';
import { AutomationService } from '../api/automationService';
import { cloudService } from '../api/cloudService';
import { noteRefusedLogin } from '../api/refusedLogin';
import { isSurelyRegistered } from '../socket/keepRegistered';
import { socket } from '../socket/socket';
import { applyCloudSettings, missingInCloud } from './applySettings';
import { configurationOf } from './configurationOf';
import { webSocketSnycDataEmitter } from './emitters';
import { isAwakeSince } from './hasSlept';
import { homeOf, savedHomeOf, withoutErrors } from './homeDocument';
import { type KeptName, listNames } from './homeLists';
import type { SettingsDocument } from './settingsDocument';
import { getSettingsSync, hasUnsavedChanges, isCurrent, settingsSyncActions } from './settingsSyncSlice';

/** What every upload of the settings holds. The automations have a service of their own, which runs them. */
export const uploaded: readonly KeptName[] = [
  'rooms',
  'devices',
  'deviceGroups',
  'routines',
  'timers',
  'configuration',
];

const isStillLoggedIn = (token: string): boolean => getAccountToken(getState()) === token;

/**
 * Reads until no other phone's change has come in between: the answer might be older than that. It is so
 * for sure when the phone was asleep before it heard it.
 */
async function readLatest(token: string): Promise<{ settings: SettingsDocument; askedAt: number }> {
  for (let attempt = 1; ; attempt++) {
    const { received } = getSettingsSync(getState());
    const askedAt = Date.now();
    const settings = await cloudService.syncDataFromCloud(token);
    if (Date.now() - askedAt > connectionTimes.cloudRequest) continue;
    if (received === getSettingsSync(getState()).received || attempt >= 3) return { settings, askedAt };
  }
}

/** Saves the home with devices that were set up while the cloud could not be told. */
async function addMissingDevices(token: string): Promise<void> {
  try {
    await writeSettings(token, {});
  } catch (error) {
    const { message } = describeFailure(error);
    warnS('syncDataSagaToCloud', 'error sync devices with onboarding error', message);
  }
}

/**
 * Brings the store up to date with the cloud. Fails when the cloud cannot be read; the store is then
 * unchanged. From the end of it the store holds the home as it is, and so it goes on while `isCurrent`
 * is true; whoever must not act on an old home waits for `homeActions.noteRead`.
 */
export async function readSettings(token: string): Promise<void> {
  const connection = isSurelyRegistered() ? socket.id : undefined;
  const { settings, askedAt } = await readLatest(token).catch((error) => {
    if (isStillLoggedIn(token)) {
      noteRefusedLogin(token, error);
      dispatch(homeActions.noteFailedRead());
    }
    throw error;
  });
  if (!isStillLoggedIn(token)) return;
  const missing = missingInCloud(settings.devices ?? []);
  applyCloudSettings(settings, askedAt);
  dispatch(settingsSyncActions.setUntold(listNames.filter((name) => !settings[name])));
  dispatch(homeActions.noteRead());
  // Changes of other phones may go unheard unless the channel was open all the time.
  const hearsOfChanges = connection !== undefined && socket.id === connection;
  dispatch(settingsSyncActions.setIsCurrent(hearsOfChanges));
  if (missing.length > 0) await addMissingDevices(token);
}

/** Members carry the cloud's ids of their devices; members without a device are gone. */
function refreshMembers(): void {
  const devices = getDevices(getState());
  const refresh = <O extends { devices: DeviceRef[] }>(owners: O[]): O[] =>
    owners.map((owner) => ({
      ...owner,
      devices: owner.devices.flatMap((member) => {
        const device = ownEntry(devices, member.localDeviceId);
        return device ? { ...member, cloudDeviceId: device.cloudDeviceId } : [];
      }),
    }));
  const [groups, rooms] = [getDeviceGroups(getState()), getRooms(getState())];
  const [newGroups, newRooms] = [refresh(groups), refresh(rooms)];
  if (!sameData(newGroups, groups)) dispatch(deviceGroupActions.setDeviceGroups(newGroups));
  if (!sameData(newRooms, rooms)) dispatch(roomActions.setRooms(newRooms));
}

/** Shows the user's changes on the account's other phones. */
export function publishSettings(): void {
  refreshMembers();
  const state = getState();
  const { smoId } = getProfile(state);
  // The channel would keep it until it is back, when it may undo what others have changed meanwhile.
  if (!smoId || !socket.connected) return;
  webSocketSnycDataEmitter(smoId, { ...homeOf(state), configuration: configurationOf(state) });
  const { count } = getSettingsSync(state);
  dispatch(settingsSyncActions.noteTold({ count, names: uploaded, sentAt: Date.now() }));
  if (isSurelyRegistered()) dispatch(settingsSyncActions.setIsUnheard(false));
}

/** The same for the automations. */
export function publishAutomations(): void {
  const state = getState();
  const { smoId } = getProfile(state);
  if (smoId) webSocketSnycDataEmitter(smoId, { automations: getAutomations(state) });
}

interface Upload {
  /** Names the action that caused the upload. */
  tag?: string;
  withAutomations?: boolean;
  /** Not needed once another upload has taken all changes along. */
  isForUnsaved?: boolean;
}

async function writeSettings(token: string, { tag, withAutomations }: Upload): Promise<void> {
  const state = getState();
  const { count } = getSettingsSync(state);
  const home = savedHomeOf(state);
  const { ssid, ...configuration } = configurationOf(state);
  const names = withAutomations ? [...uploaded, 'automations' as const] : uploaded;
  const sent = { count, names, sentAt: Date.now() };
  dispatch(settingsSyncActions.noteOut(sent));
  await cloudService.syncDataToCloud(
    token,
    {
      ...home,
      // The cloud keeps its automations when none are named.
      ...(withAutomations && { automations: getAutomations(state) }),
      configuration: { ...configuration, ...(ssid && { ssid }) },
    },
    tag,
  );
  if (!isStillLoggedIn(token)) return;
  dispatch(settingsSyncActions.noteSaved(sent));
  if (!isSurelyRegistered()) dispatch(settingsSyncActions.setIsUnheard(true));
  clearErrors(new Set(home.devices?.map(({ localDeviceId }) => localDeviceId)));

  // What came from other phones meanwhile may have been undone by this upload.
  const { smoId } = getProfile(getState());
  const now = savedHomeOf(getState());
  if (smoId && isAwakeSince(sent.sentAt) && !sameData(now, home)) webSocketSnycDataEmitter(smoId, now);
}

/** The records may have changed during the upload, so only the flag goes. */
function clearErrors(sent: ReadonlySet<string>): void {
  const solved = getDeviceList(getState()).filter(
    ({ onBoardingError, localDeviceId }) => onBoardingError && sent.has(localDeviceId),
  );
  if (solved.length === 0) return;
  const devices = { ...getDevices(getState()) };
  for (const device of withoutErrors(solved)) devices[device.localDeviceId] = device;
  dispatch(deviceActions.setDevices(devices));
}

/** Runs one way of saving with a store that has missed nothing. Answers whether the cloud took it. */
async function saveCurrent(token: string, save: () => Promise<void>): Promise<boolean> {
  if (!isStillLoggedIn(token)) return false;
  try {
    if (!isCurrent(getState())) {
      await readSettings(token);
      if (!isStillLoggedIn(token)) return false;
      if (hasUnsavedChanges(getState(), uploaded)) publishSettings();
    }
    await save();
    return true;
  } catch (error) {
    if (isStillLoggedIn(token)) noteRefusedLogin(token, error);
    warnS('syncDataSaga', 'to sync data to cloud', describeFailure(error).message);
    return false;
  }
}

/**
 * Saves the whole home in the cloud. A store that may have missed something reads first: what it
 * lacks, it would delete there. Answers whether the cloud has all changes.
 */
export async function saveSettings(token: string, upload: Upload): Promise<boolean> {
  if (upload.isForUnsaved && !hasUnsavedChanges(getState(), uploaded)) return true;
  return saveCurrent(token, () => writeSettings(token, upload));
}

/** Saves automations again that another phone's list has left out, with the service that runs them. */
export async function saveAutomationsAgain(token: string): Promise<boolean> {
  const names = ['automations'] as const;
  return saveCurrent(token, async () => {
    const state = getState();
    if (!hasUnsavedChanges(state, names)) return;
    const sent = { count: getSettingsSync(state).count, names, sentAt: Date.now() };
    dispatch(settingsSyncActions.noteOut(sent));
    await AutomationService.saveAutomation(token, { automations: getAutomations(state) }).catch((error) => {
      // The service won't ever run them beside what another phone has saved.
      if (describeFailure(error).status === 400)
        dispatch(settingsSyncActions.noteReceived({ name: 'automations', changes: {}, ids: [] }));
      throw error;
    });
    if (!isStillLoggedIn(token)) return;
    dispatch(settingsSyncActions.noteSaved(sent));
    if (!isCurrent(getState())) await readSettings(token);
    publishAutomations();
  });
}
