import { getAccountToken, getProfile } from '#/core/account/accountSlice';
import { isDeepEqual } from '#/core/isDeepEqual';
import { logS } from '#/core/logging/log';
import { ownEntry } from '#/core/ownEntry';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf, MS_IN_A_MINUTE } from '#/core/time';
import { deviceGroupActions, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { deviceActions, getDeviceList, getDevices } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { getAllEffects } from '#/devices/effects/effectsSlice';
import { homeActions } from '#/devices/homeSlice';
import { getRooms, roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { connectionTimeouts } from '../../connectionTimeouts';
import { AutomationService } from '../api/automationService';
import { cloudService } from '../api/cloudService';
import { configurationOf } from '../document/configurationOf';
import type { SyncedListName } from '../document/homeLists';
import type { SettingsDocument, SettingsPart } from '../document/settingsDocument';
import { socket } from '../socket/socket';
import { applyEffects } from './applyEffects';
import { applyCloudSettings } from './applySettings';
import { CloudSync } from './CloudSync';
import { webSocketEffectEmitter, webSocketSnycDataEmitter } from './emitters';
import { failUntilConfirmed } from './failUntilConfirmed';
import { homeOf, savedHomeOf, withoutErrors } from './homeDocument';
import { lacksEffects } from './lostRecords';
import {
  getLatestUnsaved,
  getSettingsSync,
  hasUnsavedChanges,
  settingsSyncActions,
} from './settingsSyncSlice';

/** The lists in every upload of the settings. Automations are saved by a separate service, which also runs them. */
const home: readonly SyncedListName[] = [
  'rooms',
  'devices',
  'deviceGroups',
  'routines',
  'timers',
  'configuration',
];
const automations: readonly SyncedListName[] = ['automations'];
const effects: readonly SyncedListName[] = ['effects'];

/** The tag of an upload that contains the automations as well, because a device has got a new id in the cloud. */
export const AUTOMATIONS_UPDATE = 'settingsAutomation/update';

const hasUnsaved = (names: readonly SyncedListName[]): boolean => hasUnsavedChanges(getState(), names);

/** Syncs the settings document, and the automations along with it. */
export const homeSync = new CloudSync({
  ask: (token) => cloudService.syncDataFromCloud(token),
  apply(settings, requestedAt) {
    applyCloudSettings(settings, requestedAt);
    dispatch(homeActions.setKnown());
  },
  noteFailure: () => dispatch(homeActions.setUnreachable()),
  isSaved: () => !lacksHome() && !hasUnsaved(automations),
  getLatest: () => getLatestUnsaved(getState(), [...home, ...automations]),
  async save(token, tag) {
    if (lacksHome() || tag === AUTOMATIONS_UPDATE) await saveHome(token, tag);
    if (hasUnsaved(automations)) await saveAutomations(token);
  },
});

/** Whether there are devices that were set up while the cloud was out of reach. */
const hasDevicesToAdd = (): boolean =>
  getDeviceList(getState()).some(({ onBoardingError }) => onBoardingError);

/**
 * Whether the cloud lacks device values that other phones need now. These are the routines that still have to be sent to
 * a device or deleted from it. Routines that this phone is still sending to a slow device don't count. All other device
 * values are saved with the user's next change.
 *
 * If a device's `clockLag` changes, its routines are queued. So the new lag is uploaded as well, and phones that are
 * opened later don't send the routines again.
 */
const lacksSlots = (): boolean => {
  const unsaved = getSettingsSync(getState()).unsaved.devices ?? {};
  return getDeviceList(getState()).some(({ localDeviceId, routinesRequireUpdateSince = 0 }) => {
    const parts = Object.keys(ownEntry(unsaved, localDeviceId) ?? {});
    const isBeingSent = ageOf(routinesRequireUpdateSince) < connectionTimeouts.slowRoutine;
    return !isBeingSent && parts.some((part) => part.startsWith('routinesRequireUpdate/'));
  });
};

const lacksTimes = (): boolean => Object.keys(getSettingsSync(getState()).lackingTimes).length > 0;

/** Whether the settings document has to be saved. */
const lacksHome = (): boolean => hasUnsaved(home) || hasDevicesToAdd() || lacksSlots() || lacksTimes();

export const effectsSync = new CloudSync({
  ask: (token) => readTimesFirst(cloudService.getEffects(token)),
  apply: applyEffects,
  noteFailure: () => logS('syncEffects', 'error syncEffects'),
  isSaved: () => !hasUnsaved(effects),
  getLatest: () => getLatestUnsaved(getState(), effects),
  save: saveEffects,
});

/**
 * Returns the cloud's effects. If they have changed, this first reads the settings document, which contains their
 * change times. Phones save the times before the effects.
 */
export async function readTimesFirst(answer: Promise<Effect[]>): Promise<Effect[]> {
  const { readAt } = getSettingsSync(getState()); // the home may be read again during the request
  const list = await answer;
  const isShort = () => lacksEffects(list, readAt);
  const isKnown = Object.keys(getSettingsSync(getState()).times.effects ?? {}).length > 0;
  if (isShort() || (isKnown && !isDeepEqual(list, getAllEffects(getState())))) await homeSync.read();
  failUntilConfirmed('effects', isShort());
  return list;
}

/** Once `save` has succeeded, marks all changes as saved that were made before the call. */
async function saveChanges(
  token: string,
  names: readonly SyncedListName[],
  save: () => Promise<unknown>,
): Promise<void> {
  const { latest } = getSettingsSync(getState());
  await save();
  // The next user's phones must not receive what the previous user has saved.
  if (getAccountToken(getState()) !== token) throw new Error('The user has logged out');
  dispatch(settingsSyncActions.noteSaved({ names, latest }));
}

/**
 * Also sends the home to the other phones, without waiting for the cloud to accept it. Changes that the cloud may
 * refuse are sent only afterwards.
 */
export async function saveHome(token: string, tag?: string, isRefusable = false): Promise<void> {
  refreshMembers();
  const state = getState();
  const withAutomations = tag === AUTOMATIONS_UPDATE;
  const saved = savedHomeOf(state);
  const { ssid, ...configuration } = configurationOf(state);
  const { times } = getSettingsSync(state);
  const publish = () =>
    publishSettings({ ...homeOf(state), configuration: { ...configurationOf(state), times } });
  await saveChanges(token, withAutomations ? [...home, ...automations] : home, () => {
    if (!isRefusable) publish();
    if (withAutomations) syncAutomationsToCloud(getAutomations(state));
    const document = {
      ...saved,
      // If there are no automations in the document, the cloud keeps the ones that it has.
      ...(withAutomations && { automations: getAutomations(state) }),
      configuration: { ...configuration, ...(ssid && { ssid }) },
    };
    return saveWithTimes(document, (given) => cloudService.syncDataToCloud(token, given, tag));
  });
  if (isRefusable) publish();
  clearErrors(new Set(saved.devices?.map(({ localDeviceId }) => localDeviceId)));
}

/** How long change times are left out of uploads after the cloud has refused them. */
const REFUSAL_MS = 10 * MS_IN_A_MINUTE;
let timesRefusedAt = 0;

async function saveWithTimes(
  document: SettingsDocument,
  save: (document: SettingsDocument) => Promise<unknown>,
): Promise<void> {
  const { times } = getSettingsSync(getState());
  if (ageOf(timesRefusedAt) > REFUSAL_MS)
    try {
      await save({ ...document, configuration: { ...document.configuration, times } });
      return;
    } catch (error) {
      if (describeFailure(error).status !== 400) throw error;
    }
  await save(document);
  timesRefusedAt = Date.now();
}

async function saveAutomations(token: string): Promise<void> {
  const list = getAutomations(getState());
  await saveChanges(token, automations, () =>
    AutomationService.saveAutomation(token, { automations: list }).catch((error) => {
      // The service would refuse these automations again, because they clash with those of another phone.
      if (describeFailure(error).status === 400) dispatch(settingsSyncActions.giveUp('automations'));
      throw error;
    }),
  );
  syncAutomationsToCloud(list);
}

/**
 * Saves only the effects that have changed, not the whole list. An upload that has timed out may arrive later, and the
 * whole list would undo all changes in between.
 */
async function saveEffects(token: string): Promise<void> {
  if (lacksTimes()) await homeSync.change(saveHome);
  const unsaved = getSettingsSync(getState()).unsaved.effects ?? {};
  const list = getAllEffects(getState());
  const changed = list.filter(({ id }) => ownEntry(unsaved, id));
  const removed = Object.keys(unsaved)
    .map(Number)
    .filter((id) => !list.some((effect) => effect.id === id));
  await saveChanges(token, effects, async () => {
    const areOnlyEnds = Object.values(unsaved).every((parts) =>
      Object.keys(parts).every((part) => part === 'running_until'),
    );
    // Voice assistants only use the names of effects, so they aren't updated if only `running_until` has changed.
    const save = areOnlyEnds ? cloudService.addUpdateEffectsWithoutThirdParty : cloudService.addUpdateEffects;
    if (changed.length > 0) await save(token, changed);
    if (removed.length > 0) await cloudService.deleteEffects(token, removed);
  });
  publishEffects(list);
}

/** Updates the devices' cloud ids in rooms and groups, and removes members whose device no longer exists. */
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
  if (!isDeepEqual(newGroups, groups)) dispatch(deviceGroupActions.setDeviceGroups(newGroups));
  if (!isDeepEqual(newRooms, rooms)) dispatch(roomActions.setRooms(newRooms));
}

/** Removes only the error flags, because the devices may have changed during the upload. */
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
 * Sends settings to the account's other phones. Queues nothing while the channel is down, because settings that are
 * sent later could undo what others have changed.
 */
function publishSettings(settings: SettingsPart): void {
  const { smoId } = getProfile(getState());
  if (smoId && socket.connected) webSocketSnycDataEmitter(smoId, settings);
}

/**
 * Sends the automations to the account's other phones. Leaves out the change times, which the phones already have. The
 * cloud would copy the times into its settings document, where they would no longer match the other lists.
 */
export const syncAutomationsToCloud = (automations: Automation[]): void => publishSettings({ automations });

export function publishEffects(list: readonly Effect[]): void {
  const { smoId } = getProfile(getState());
  if (smoId && socket.connected) webSocketEffectEmitter(smoId, list);
}

/**
 * Makes the other phones read the cloud, by sending them an empty message. They may have missed changes while a channel
 * was down.
 */
export const makeOthersRead = (): void => publishSettings({});
