import { idsKeptAside } from '#/communication/cloud/sync/settingsRecords';
import { isUnsavedHere } from '#/communication/cloud/sync/settingsSyncSlice';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';

export const readQueue = (localDeviceId: string): number[] =>
  getDeviceById(localDeviceId)(getState())?.routinesRequireUpdate ?? [];

const keyOf = (localDeviceId: string, id: number): string => `${localDeviceId}/${id}`;

/** Whose idea it was that this app has queued a slot since it runs: its user's, or what a list seemed to say. */
const reasons = new Map<string, 'order' | 'list'>();

function queue(localDeviceId: string, id: number, reason: 'order' | 'list'): void {
  const queue = readQueue(localDeviceId);
  reasons.set(keyOf(localDeviceId, id), reason);
  updateKnownDevice({
    localDeviceId,
    routinesRequireUpdate: queue.includes(id) ? queue : [...queue, id],
    routinesRequireUpdateSince: Date.now(),
    debugId: 'queueRoutine',
  });
}

/**
 * Remembers that a device has yet to learn what the user has made of a routine or timer, over restarts of the
 * app too.
 */
export const queueSlot = (localDeviceId: string, id: number): void => queue(localDeviceId, id, 'order');

/** The same for what this phone concludes from a list: before it touches the device, it reads the list anew. */
export const checkSlot = (localDeviceId: string, id: number): void => queue(localDeviceId, id, 'list');

export function dequeueSlot(localDeviceId: string, id: number, debugId: string): void {
  if (!readQueue(localDeviceId).includes(id)) return;
  const queue = readQueue(localDeviceId).filter((other) => other !== id);
  updateKnownDevice({
    localDeviceId,
    routinesRequireUpdate: queue,
    routinesRequireUpdateSince: queue.length > 0 ? Date.now() : undefined,
    debugId,
  });
}

/** Whether the slot belongs to a routine or timer that only a newer app can read. */
export const isForNewerApp = (id: number): boolean =>
  [...idsKeptAside('routines'), ...idsKeptAside('timers')].includes(String(id));

/**
 * Completes once this phone knows what the device is to hold in that slot. What the user has just done goes there
 * at once, also without the cloud.
 */
export async function untilKnown(localDeviceId: string, id: number): Promise<void> {
  const reason = reasons.get(keyOf(localDeviceId, id));
  if (reason === 'order') return;
  try {
    await homeExchange.run();
  } catch {
    const state = getState();
    const isUsersWord = (['routines', 'timers'] as const).some((name) =>
      isUnsavedHere(state, name, String(id)),
    );
    if (reason === 'list' || !isUsersWord) await homeExchange.untilRead();
  }
}
