import { vi } from 'vitest';
import type { TestDevice } from '../../testing/openTestHome';
import { checkRoutines } from '../checkRoutines';

type SlotList = {
  deviceId: string;
  /** The used slots. Missing if the device has not answered the cloud. */
  routines?: { id: number }[];
};

/**
 * Starts the check that follows each start of the app. The cloud responds with the used slots of the device, and with
 * `otherLists`. Returns the mocked request to the cloud.
 */
export function startRoutineCheck({ device, slots }: TestDevice, otherLists: SlotList[] = []) {
  const { routines } = slots.handle({ action: 'list' }) as { routines: { id: number }[] };
  const firstCommandResponse = [{ deviceId: device.cloudDeviceId!, routines }, ...otherLists];
  const requestSlots = vi.fn(async () => ({ firstCommandResponse }));
  void checkRoutines(requestSlots, new AbortController().signal);
  return requestSlots;
}
