import { dispatch } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';

/** Queues a slot of a lamp as another phone or an earlier run of the app does. `since` is when it was queued. */
export function receiveQueue(localDeviceId: string, { slot, since }: { slot: number; since: number }): void {
  const queue = { routinesRequireUpdate: [slot], routinesRequireUpdateSince: since };
  dispatch(deviceActions.updateDevice({ localDeviceId, ...queue }));
}
