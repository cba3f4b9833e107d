import {
  createTeaTimer,
  createWakeupRoutine,
  teaTimerCommands,
  wakeupRoutineCommands,
} from '#/control/testing/schedules';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestHome } from '../../../simulated-home/testing/startTestHome';

interface Slots {
  /** A timer that ends in five minutes. */
  timer: number;
  routine: number;
  /** A routine that the cloud doesn't have any more. */
  deletedRoutine: number;
}

/** Replaces what a lamp and the cloud have stored by these schedules, as another phone would. */
export async function storeSchedules(home: TestHome, lamp: SimulatedDevice, slots: Slots): Promise<void> {
  const { timer, routine, deletedRoutine } = slots;
  const send = (message: object) => lamp.receive({ type: 'routine', ...message }, 'cloud');
  for (const { id } of lamp.slots) await send({ action: 'delete', id });
  await send({ action: 'put', id: timer, commands: teaTimerCommands() });
  await send({ action: 'put', id: routine, commands: wakeupRoutineCommands() });
  await send({ action: 'put', id: deletedRoutine, commands: wakeupRoutineCommands() });

  const { settings } = home.cloud.storedAccount;
  const ids = [lamp.deviceId];
  settings.routines = [createWakeupRoutine(ids, { id: routine })];
  settings.timers = [
    createTeaTimer(ids, { id: timer, runningUntil: Date.now() + 300_000, savedDevices: ids }),
  ];
}
