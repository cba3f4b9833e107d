import type { TestDevice } from '../../testing/openTestHome';
import { checkRoutines } from '../checkRoutines';

/** Starts the check that follows each start of the app. The cloud responds with the used slots of the device. */
export function startRoutineCheck({ device, slots }: TestDevice): void {
  const { routines } = slots.handle({ action: 'list' }) as { routines: { id: number }[] };
  const firstCommandResponse = [{ deviceId: device.cloudDeviceId!, routines }];
  void checkRoutines(async () => ({ firstCommandResponse }), new AbortController().signal);
}
