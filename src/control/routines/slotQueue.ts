import { idsKeptAside } from '#/communication/cloud/document/settingsRecords';
import { isUnsavedHere } from '#/communication/cloud/sync/settingsSyncSlice';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { asConclusion } from '#/communication/cloud/sync/syncSignals';
import { connectionTimes } from '#/communication/connectionTimes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';

export const readQueue = (localDeviceId: string): number[] =>
  getDeviceById(localDeviceId)(getState())?.routinesRequireUpdate ?? [];

const keyOf = (localDeviceId: string, id: number): string => `${localDeviceId}/${id}`;

/** When this app's user has last ordered something of a slot since it runs, unless a list has said more since. */
const orders = new Map<string, number>();

/** Ends the waiting for what others say of a slot. */
const waiting = new Map<string, () => void>();

const getOrderTime = (localDeviceId: string, id: number): number | undefined =>
  orders.get(keyOf(localDeviceId, id));

function queue(localDeviceId: string, id: number): void {
  const waiting = readQueue(localDeviceId);
  const others = waiting.filter((other) => other !== id);
  const store = (routinesRequireUpdate: number[]) =>
    updateKnownDevice({
      localDeviceId,
      routinesRequireUpdate,
      routinesRequireUpdateSince: Date.now(),
      debugId: 'queueRoutine',
    });
  // Taken out first, it gets a new time: another phone may have done what waited so far, unheard by this one.
  if (waiting.includes(id)) store(others);
  store([...others, id]);
  // If it still waits by then, others hear of it. Timers may run out a moment early.
  setTimeout(() => void homeExchange.save().catch(() => {}), connectionTimes.slowRoutine + 20);
}

/**
 * Remembers that a device has yet to learn what the user has made of a routine or timer, over restarts of the
 * app too.
 */
export function queueSlot(localDeviceId: string, id: number): void {
  const key = keyOf(localDeviceId, id);
  orders.set(key, Date.now());
  queue(localDeviceId, id);
  waiting.get(key)?.();
}

/** The same for what this phone concludes from a list: before it touches the device, it reads the list anew. */
export function checkSlot(localDeviceId: string, id: number): void {
  orders.delete(keyOf(localDeviceId, id));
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
  // Another phone may have queued it since, for a later version.
  dispatch(asConclusion(deviceActions.updateDevice(update)));
}

/** Whether the slot belongs to a routine or timer that only a newer app can read. */
export const isForNewerApp = (id: number): boolean =>
  [...idsKeptAside('routines'), ...idsKeptAside('timers')].includes(String(id));

/**
 * Completes once this phone knows what the device is to hold in that slot. What the user has just ordered goes
 * there at once, also without the cloud, and ends the waiting for anything older.
 */
export async function untilKnown(localDeviceId: string, id: number): Promise<void> {
  const time = getOrderTime(localDeviceId, id);
  if (time !== undefined && ageOf(time) < connectionTimes.settling) return;
  const isOrdered = new Promise<void>((resolve) => waiting.set(keyOf(localDeviceId, id), resolve));
  await Promise.race([isOrdered, untilOthersAreHeard(localDeviceId, id)]);
}

async function untilOthersAreHeard(localDeviceId: string, id: number): Promise<void> {
  try {
    await homeExchange.run();
  } catch {
    // While nobody can tell what others have done since, the user's word counts. An old one may have been replaced.
    if (getOrderTime(localDeviceId, id) === undefined && !isUnsaved(id)) await homeExchange.untilRead();
  }
}

const isUnsaved = (id: number): boolean =>
  (['routines', 'timers'] as const).some((name) => isUnsavedHere(getState(), name, String(id)));
