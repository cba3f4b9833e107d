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
import { cloudService } from '../api/cloudService';
import type { SettingsDocument } from '../api/settingsDocument';
import { isSurelyRegistered } from '../socket/keepRegistered';
import { socket } from '../socket/socket';
import { applyCloudSettings, missingInCloud } from './applySettings';
import { configurationOf } from './configurationOf';
import { webSocketSnycDataEmitter } from './emitters';
import { homeOf, savedHomeOf, withoutErrors } from './homeDocument';
import { listNames } from './homeLists';
import type { OwnChanges } from './ownChanges';
import { getSettingsSync, hasUnsentChanges, settingsSyncActions } from './settingsSyncSlice';

/** A channel that is away for longer may never return. */
const RECONNECTION_MS = 60_000;

const isStillLoggedIn = (token: string): boolean => getAccountToken(getState()) === token;

/** Reads until no other phone's change has come in between: the answer might be older than that. */
async function readLatest(token: string): Promise<SettingsDocument> {
  for (let attempt = 1; ; attempt++) {
    const { received } = getSettingsSync(getState());
    const settings = await cloudService.syncDataFromCloud(token);
    if (received === getSettingsSync(getState()).received || attempt === 3) return settings;
  }
}

/** Adds devices to the document that were set up while the cloud could not be told. */
async function addMissingDevices(token: string, settings: SettingsDocument): Promise<SettingsDocument> {
  const missing = missingInCloud(settings.devices ?? []);
  if (missing.length === 0) return settings;
  const devices = settings.devices ? [...settings.devices, ...missing] : getDeviceList(getState());
  const complete = { ...settings, devices: withoutErrors(devices) };
  try {
    await cloudService.syncDataToCloud(token, complete);
    return complete;
  } catch (error) {
    const { message } = describeFailure(error);
    warnS('syncDataSagaToCloud', 'error sync devices with onboarding error', message);
    return settings;
  }
}

/** Brings the store up to date with the cloud. Fails when the cloud cannot be read; the store is then unchanged. */
export async function readSettings(token: string): Promise<void> {
  const connection = isSurelyRegistered() ? socket.id : undefined;
  const read = await readLatest(token).catch((error) => {
    if (isStillLoggedIn(token)) dispatch(homeActions.noteFailedRead());
    throw error;
  });
  const settings = await addMissingDevices(token, read);
  if (!isStillLoggedIn(token)) return;
  applyCloudSettings(settings);
  dispatch(settingsSyncActions.setUntold(listNames.filter((name) => !settings[name])));
  dispatch(homeActions.noteRead());
  // Changes of other phones may go unheard unless the channel was open all the time.
  const hearsOfChanges = connection !== undefined && socket.id === connection;
  dispatch(settingsSyncActions.setIsCurrent(hearsOfChanges));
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
  if (smoId && socket.connected)
    webSocketSnycDataEmitter(smoId, { ...homeOf(state), configuration: configurationOf(state) });
}

/** After the upload, once more with what the cloud has accepted. */
function publishSavedSettings(): void {
  const { smoId } = getProfile(getState());
  if (smoId) webSocketSnycDataEmitter(smoId, savedHomeOf(getState()));
}

interface Upload {
  /** Names the action that caused the upload. */
  tag: string;
  withAutomations?: boolean;
  /** Not needed once another upload has taken all changes along. */
  isForUnsent?: boolean;
}

const alwaysSent: (keyof OwnChanges)[] = [
  'rooms',
  'devices',
  'deviceGroups',
  'routines',
  'timers',
  'configuration',
];

async function writeSettings(token: string, { tag, withAutomations }: Upload): Promise<void> {
  const state = getState();
  const { count, unsent } = getSettingsSync(state);
  const home = savedHomeOf(state);
  const { ssid, ...configuration } = configurationOf(state);
  // The cloud keeps its automations when none are named. Those that it missed have to travel along.
  const automations = withAutomations || unsent.automations ? getAutomations(state) : undefined;
  const connection = socket.id;
  await cloudService.syncDataToCloud(
    token,
    {
      ...home,
      ...(automations && { automations }),
      configuration: { ...configuration, ...(ssid && { ssid }) },
    },
    tag,
  );
  if (!isStillLoggedIn(token)) return;

  const names = automations ? [...alwaysSent, 'automations' as const] : alwaysSent;
  const confirm = () => {
    if (isStillLoggedIn(token)) dispatch(settingsSyncActions.confirmSent({ count, names }));
  };
  // Phones that could not be told all the while may have overwritten this, or still do so. Once the
  // channel is back, it is saved again.
  if (connection !== undefined && connection === socket.id) {
    publishSavedSettings();
    confirm();
  } else setTimeout(confirm, RECONNECTION_MS);
  clearErrors(new Set(home.devices?.map(({ localDeviceId }) => localDeviceId)));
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

/**
 * Saves the whole home in the cloud. A store that may have missed something reads first: what it
 * lacks, it would delete there. Answers whether the cloud has all changes.
 */
export async function saveSettings(token: string, upload: Upload): Promise<boolean> {
  if (!isStillLoggedIn(token)) return false;
  if (upload.isForUnsent && !hasUnsentChanges(getState())) return true;
  try {
    if (!getSettingsSync(getState()).isCurrent) {
      await readSettings(token);
      if (!isStillLoggedIn(token)) return false;
      publishSettings();
    }
    await writeSettings(token, upload);
    return true;
  } catch (error) {
    warnS('syncDataSaga', 'to sync data to cloud', describeFailure(error).message);
    return false;
  }
}
