import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';

const readQueue = (localDeviceId: string): number[] =>
  getDeviceById(localDeviceId)(getState())?.routinesRequireUpdate ?? [];

/** Remembers that a device has yet to learn of a change, over restarts of the app too. */
export function queueRoutine(localDeviceId: string, routineId: number): void {
  const queue = readQueue(localDeviceId);
  updateKnownDevice({
    localDeviceId,
    routinesRequireUpdate: queue.includes(routineId) ? queue : [...queue, routineId],
    routinesRequireUpdateSince: Date.now(),
    debugId: 'queueRoutine',
  });
}

export function dequeueRoutine(localDeviceId: string, routineId: number, debugId: string): void {
  const queue = readQueue(localDeviceId).filter((id) => id !== routineId);
  updateKnownDevice({
    localDeviceId,
    routinesRequireUpdate: queue,
    routinesRequireUpdateSince: queue.length > 0 ? Date.now() : undefined,
    debugId,
  });
}
