import { vi } from 'vitest';
import { cloudTime, updateCloudTime } from '#/core/cloudTime';

export const NOON = Date.parse('2026-06-01T12:00:00Z');

/** Sets the clocks of the phone and the cloud to noon, where they stand still. `setTimeout` still works. */
export function stopClocksAtNoon() {
  // The app ignores a clock that is set back by less than a second, as it may be after the previous test.
  vi.setSystemTime(NOON - 60_000);
  cloudTime();
  vi.setSystemTime(NOON);
  receiveCloudTime(NOON);
}

/** Receives a response of the cloud, which shows what time it is there. */
export function receiveCloudTime(time: number) {
  updateCloudTime(new Date(time).toUTCString(), Date.now());
}
