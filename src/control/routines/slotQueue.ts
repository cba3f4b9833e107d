import { idsKeptAside } from '#/communication/cloud/document/settingsRecords';
import { isUnsavedHere } from '#/communication/cloud/sync/settingsSyncSlice';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { asDerivedChange } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { updateExistingDevice } from '#/devices/updateExistingDevice';

export const readQueue = (localDeviceId: string): number[] =>
  getDeviceById(localDeviceId)(getState())?.routinesRequireUpdate ?? [];

const keyOf = (localDeviceId: string, id: number): string => `${localDeviceId}/${id}`;

const createUserChanges = () => ({
  /** When the user last changed each slot's routine or timer. An entry is deleted when its slot is queued for a check. */
  times: new Map<string, number>(),
  /** Callbacks that end the waits in `untilKnown` when the user changes a slot. */
  stopWaiting: new Map<string, () => void>(),
});

/** The slots that the user has changed on this phone since the app was started. */
let userChanges = createUserChanges();

/** Forgets which slots the user has changed, like a restart of the app. Tests call this before they start. */
export function forgetUserChanges(): void {
  userChanges = createUserChanges();
}

const getUserChangeTime = (localDeviceId: string, id: number): number | undefined =>
  userChanges.times.get(keyOf(localDeviceId, id));

function queue(localDeviceId: string, id: number): void {
  const queued = readQueue(localDeviceId);
  const others = queued.filter((other) => other !== id);
  const store = (routinesRequireUpdate: number[]) =>
    updateExistingDevice({
      localDeviceId,
      routinesRequireUpdate,
      routinesRequireUpdateSince: Date.now(),
      debugId: 'queueRoutine',
    });
  // If the slot is already queued, remove it first, so that its entry gets a new change time. Another phone may have
  // just sent the previous version to the device, and would remove the entry if it still had the old time.
  if (queued.includes(id)) store(others);
  store([...others, id]);
  // Upload the queue if the slot is still in it after this delay, so that other phones can update the device, too.
  // The extra 20 ms are needed because timers may fire a moment too early.
  setTimeout(() => void homeSync.save().catch(() => {}), connectionTimeouts.slowRoutine + 20);
}

/** Queues a slot after the user has changed its routine or timer. The queue survives a restart of the app. */
export function queueUserChange(localDeviceId: string, id: number): void {
  const key = keyOf(localDeviceId, id);
  userChanges.times.set(key, Date.now());
  queue(localDeviceId, id);
  userChanges.stopWaiting.get(key)?.();
}

/**
 * Queues a slot whose content may differ from the shared lists of routines and timers. The lists are read again before
 * the device is changed.
 */
export function queueCheck(localDeviceId: string, id: number): void {
  userChanges.times.delete(keyOf(localDeviceId, id));
  queue(localDeviceId, id);
}

export function dequeueSlot(localDeviceId: string, id: number, debugId: string): void {
  if (!readQueue(localDeviceId).includes(id)) return;
  const queue = readQueue(localDeviceId).filter((other) => other !== id);
  const update = {
    localDeviceId,
    routinesRequireUpdate: queue,
    routinesRequireUpdateSince: queue.length > 0 ? Date.now() : undefined,
    debugId,
  };
  // If another phone has queued the slot again for a later version, `asDerivedChange` keeps that phone's entry.
  dispatch(asDerivedChange(deviceActions.updateDevice(update)));
}

/** Whether the slot belongs to a routine or timer that only a newer app can read. */
export const isForNewerApp = (id: number): boolean =>
  [...idsKeptAside('routines'), ...idsKeptAside('timers')].includes(String(id));

/**
 * Resolves when this phone has the latest version of the slot's routine or timer. Doesn't wait for the cloud if the
 * user changes that routine or timer on this phone, or has just done so.
 */
export async function untilKnown(localDeviceId: string, id: number): Promise<void> {
  const time = getUserChangeTime(localDeviceId, id);
  if (time !== undefined && ageOf(time) < connectionTimeouts.settling) return;
  const userChange = new Promise<void>((resolve) =>
    userChanges.stopWaiting.set(keyOf(localDeviceId, id), resolve),
  );
  await Promise.race([userChange, waitForSync(localDeviceId, id)]);
}

async function waitForSync(localDeviceId: string, id: number): Promise<void> {
  try {
    await homeSync.run();
  } catch {
    // While the cloud is down, devices only get changes that were made on this phone. All other slots have to wait,
    // because another phone may have changed them.
    if (getUserChangeTime(localDeviceId, id) === undefined && !isUnsaved(id)) await homeSync.untilRead();
  }
}

const isUnsaved = (id: number): boolean =>
  (['routines', 'timers'] as const).some((name) => isUnsavedHere(getState(), name, String(id)));
