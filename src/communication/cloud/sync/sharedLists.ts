import { getAccountToken, getProfile } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { ownEntry } from '#/core/ownEntry';
import { describeFailure } from '#/core/requests/request';
import { sameData } from '#/core/sameData';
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
import { connectionTimes } from '../../connectionTimes';
import { AutomationService } from '../api/automationService';
import { cloudService } from '../api/cloudService';
import { configurationOf } from '../document/configurationOf';
import type { KeptName } from '../document/homeLists';
import type { SettingsDocument, SettingsPart } from '../document/settingsDocument';
import { socket } from '../socket/socket';
import { applyEffects } from './applyEffects';
import { applyCloudSettings } from './applySettings';
import { doubt } from './doubt';
import { Exchange } from './Exchange';
import { webSocketEffectEmitter, webSocketSnycDataEmitter } from './emitters';
import { homeOf, savedHomeOf, withoutErrors } from './homeDocument';
import { lacksEffects } from './lostRecords';
import {
  getLatestUnsaved,
  getSettingsSync,
  hasUnsavedChanges,
  settingsSyncActions,
} from './settingsSyncSlice';

/** What every upload of the settings holds. The automations have a service of their own, which runs them. */
const home: readonly KeptName[] = ['rooms', 'devices', 'deviceGroups', 'routines', 'timers', 'configuration'];
const automations: readonly KeptName[] = ['automations'];
const effects: readonly KeptName[] = ['effects'];

/** The tag of an upload that carries the automations, since a device has got another id in the cloud. */
export const AUTOMATIONS_UPDATE = 'settingsAutomation/update';

const hasUnsaved = (names: readonly KeptName[]): boolean => hasUnsavedChanges(getState(), names);

/** The settings document: the home, and the automations beside it. */
export const homeExchange = new Exchange({
  ask: (token) => cloudService.syncDataFromCloud(token),
  take(settings, askedAt) {
    applyCloudSettings(settings, askedAt);
    dispatch(homeActions.noteRead());
  },
  noteFailure: () => dispatch(homeActions.noteFailedRead()),
  isSaved: () => !lacksHome() && !hasUnsaved(automations),
  getLatest: () => getLatestUnsaved(getState(), [...home, ...automations]),
  async save(token, tag) {
    if (lacksHome() || tag === AUTOMATIONS_UPDATE) await saveHome(token, tag);
    if (hasUnsaved(automations)) await saveAutomations(token);
  },
});

/** Set up while the cloud could not be told. */
const hasDevicesToAdd = (): boolean =>
  getDeviceList(getState()).some(({ onBoardingError }) => onBoardingError);

/**
 * What devices report waits for the user's next change, but for what the next phone needs: by which clocks they run
 * routines, and of which they have yet to learn. One that is only slow is just learning of it from this phone.
 */
const lacksSlots = (): boolean => {
  const unsaved = getSettingsSync(getState()).unsaved.devices ?? {};
  return getDeviceList(getState()).some(({ localDeviceId, routinesRequireUpdateSince = 0 }) => {
    const parts = Object.keys(ownEntry(unsaved, localDeviceId) ?? {});
    const isLearning = ageOf(routinesRequireUpdateSince) < connectionTimes.slowRoutine;
    return parts.some(
      (part) => part === 'routineClocks' || (!isLearning && part.startsWith('routinesRequireUpdate/')),
    );
  });
};

/** Whether the document has yet to tell when something was changed that is saved apart from it. */
const lacksTimes = (): boolean => Object.keys(getSettingsSync(getState()).lackingTimes).length > 0;

/** Whether the document is to be written, be it only for the times of what is saved apart from it. */
const lacksHome = (): boolean => hasUnsaved(home) || hasDevicesToAdd() || lacksSlots() || lacksTimes();

export const effectsExchange = new Exchange({
  ask: (token) => withTimes(cloudService.getEffects(token)),
  take: applyEffects,
  noteFailure: () => logS('syncEffects', 'error syncEffects'),
  isSaved: () => !hasUnsaved(effects),
  getLatest: () => getLatestUnsaved(getState(), effects),
  save: saveEffects,
});

/** Whoever has changed an effect that this phone knows, has told the time in the settings document before. */
export async function withTimes(answer: Promise<Effect[]>): Promise<Effect[]> {
  const { readAt } = getSettingsSync(getState()); // the home may be read meanwhile
  const list = await answer;
  const isShort = () => lacksEffects(list, readAt);
  const isKnown = Object.keys(getSettingsSync(getState()).times.effects ?? {}).length > 0;
  if (isShort() || (isKnown && !sameData(list, getAllEffects(getState())))) await homeExchange.read();
  doubt('effects', isShort());
  return list;
}

/** Runs one way of saving; once it is over, the cloud has what was changed until then. */
async function saveChanges(
  token: string,
  names: readonly KeptName[],
  save: () => Promise<unknown>,
): Promise<void> {
  const { latest } = getSettingsSync(getState());
  await save();
  // What he has saved is nothing that the next user's phones may hear of.
  if (getAccountToken(getState()) !== token) throw new Error('The user has left');
  dispatch(settingsSyncActions.noteSaved({ names, latest }));
}

/** The others hear of it at once, since nobody waits for the cloud's word; of what it may refuse, only afterwards. */
export async function saveHome(token: string, tag?: string, isRefusable = false): Promise<void> {
  refreshMembers();
  const state = getState();
  const withAutomations = tag === AUTOMATIONS_UPDATE;
  const saved = savedHomeOf(state);
  const { ssid, ...configuration } = configurationOf(state);
  const { times } = getSettingsSync(state);
  const tell = () => tellSettings({ ...homeOf(state), configuration: { ...configurationOf(state), times } });
  await saveChanges(token, withAutomations ? [...home, ...automations] : home, () => {
    if (!isRefusable) tell();
    if (withAutomations) syncAutomationsToCloud(getAutomations(state));
    const document = {
      ...saved,
      // The cloud keeps its automations when none are named.
      ...(withAutomations && { automations: getAutomations(state) }),
      configuration: { ...configuration, ...(ssid && { ssid }) },
    };
    return saveWithTimes(document, (given) => cloudService.syncDataToCloud(token, given, tag));
  });
  if (isRefusable) tell();
  clearErrors(new Set(saved.devices?.map(({ localDeviceId }) => localDeviceId)));
}

/** A cloud that refuses a document for its times gets none for a while. */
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
      // The service won't ever run them beside what another phone has saved.
      if (describeFailure(error).status === 400) dispatch(settingsSyncActions.giveUp('automations'));
      throw error;
    }),
  );
  syncAutomationsToCloud(list);
}

/** Each by itself: an upload that is given up may arrive later, and would undo what came between. */
async function saveEffects(token: string): Promise<void> {
  if (lacksTimes()) await homeExchange.change(saveHome);
  const unsaved = getSettingsSync(getState()).unsaved.effects ?? {};
  const list = getAllEffects(getState());
  const changed = list.filter(({ id }) => ownEntry(unsaved, id));
  const removed = Object.keys(unsaved)
    .map(Number)
    .filter((id) => !list.some((effect) => effect.id === id));
  await saveChanges(token, effects, async () => {
    const isEndAlone = Object.values(unsaved).every((parts) =>
      Object.keys(parts).every((part) => part === 'running_until'),
    );
    // Voice assistants know the names of the effects, and need not hear of the end of each run.
    const save = isEndAlone ? cloudService.addUpdateEffectsWithoutThirdParty : cloudService.addUpdateEffects;
    if (changed.length > 0) await save(token, changed);
    if (removed.length > 0) await cloudService.deleteEffects(token, removed);
  });
  tellEffects(list);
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

/** While nobody hears it, nothing is kept for later: by then it may undo what others have changed. */
function tellSettings(settings: SettingsPart): void {
  const { smoId } = getProfile(getState());
  if (smoId && socket.connected) webSocketSnycDataEmitter(smoId, settings);
}

/**
 * Shows the automations on the account's other phones. They know the times already, as of all that is saved apart. The
 * cloud lays what phones tell over its document, where times must not come without their lists.
 */
export const syncAutomationsToCloud = (automations: Automation[]): void => tellSettings({ automations });

export function tellEffects(list: readonly Effect[]): void {
  const { smoId } = getProfile(getState());
  if (smoId && socket.connected) webSocketEffectEmitter(smoId, list);
}

/** What was told while a channel was dead, nobody has heard. This names nothing, and has the others look. */
export const askOthersToLook = (): void => tellSettings({});
