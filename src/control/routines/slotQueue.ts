import { idsKeptAside } from '#/communication/cloud/sync/settingsRecords';
import { getSettingsSync } from '#/communication/cloud/sync/settingsSyncSlice';
import { ownEntry } from '#/core/ownEntry';
import { partOfEntry } from '#/core/recordParts';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';

const readQueue = (localDeviceId: string): number[] =>
  getDeviceById(localDeviceId)(getState())?.routinesRequireUpdate ?? [];

/** Remembers that a device has yet to learn what became of a routine or timer, over restarts of the app too. */
export function queueSlot(localDeviceId: string, id: number): void {
  const queue = readQueue(localDeviceId);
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

/** Whether this phone's user has caused the entry, and no other phone can have settled it yet. */
export function isOwnOrder(localDeviceId: string, id: number): boolean {
  const { claims } = getSettingsSync(getState());
  const change = ownEntry(claims.devices ?? {}, localDeviceId);
  return Object.hasOwn(change?.parts ?? {}, partOfEntry('routinesRequireUpdate', id));
}
