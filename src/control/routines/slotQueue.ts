import { standingOf } from '#/communication/cloud/sync/claims';
import { isAwakeSince } from '#/communication/cloud/sync/hasSlept';
import { idsKeptAside } from '#/communication/cloud/sync/settingsRecords';
import { getSettingsSync } from '#/communication/cloud/sync/settingsSyncSlice';
import { ownEntry } from '#/core/ownEntry';
import { partOfEntry } from '#/core/recordParts';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';

const readQueue = (localDeviceId: string): number[] =>
  getDeviceById(localDeviceId)(getState())?.routinesRequireUpdate ?? [];

const keyOf = (localDeviceId: string, id: number): string => `${localDeviceId}/${id}`;

/** What this app has queued since it runs, with the time. */
const orders = new Map<string, number>();

/** Remembers that a device has yet to learn what became of a routine or timer, over restarts of the app too. */
export function queueSlot(localDeviceId: string, id: number): void {
  const queue = readQueue(localDeviceId);
  orders.set(keyOf(localDeviceId, id), Date.now());
  updateKnownDevice({
    localDeviceId,
    routinesRequireUpdate: queue.includes(id) ? queue : [...queue, id],
    routinesRequireUpdateSince: Date.now(),
    debugId: 'queueRoutine',
  });
}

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
 * Whether this phone may see to the entry by itself, as long as nobody can tell what others have changed.
 * It knows as much as anybody of what it has just done, or what never reached the cloud; and of older
 * orders if it has heard the others from then on until the cloud was lost.
 */
export function isOwnOrder(localDeviceId: string, id: number): boolean {
  const { claims, isCloudAway } = getSettingsSync(getState());
  const change = ownEntry(claims.devices ?? {}, localDeviceId);
  const claim = ownEntry(change?.parts ?? {}, partOfEntry('routinesRequireUpdate', id));
  if (claim && standingOf(claim) === 'firm') return true;
  const orderedAt = orders.get(keyOf(localDeviceId, id));
  return isCloudAway && orderedAt !== undefined && isAwakeSince(orderedAt);
}
