import {
  createTeaTimer,
  createWakeupRoutine,
  teaTimerCommands,
  wakeupRoutineCommands,
} from '#/control/testing/schedules';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestHome } from '../../../simulated-home/testing/startTestHome';

/** Schedules, each with the number of its slot on the lamp. */
interface Schedules {
  /** A running timer, which switches the lamp on after some milliseconds. */
  timer: { slot: number; switchesOnAfter: number };
  routine: { slot: number };
  /** A routine that the cloud doesn't have any more. */
  deletedRoutine: { slot: number };
}

/** Replaces what a lamp and the cloud have stored by these schedules, as another phone would. */
export async function storeSchedules(
  home: TestHome,
  lamp: SimulatedDevice,
  { timer, routine, deletedRoutine }: Schedules,
): Promise<void> {
  const duration = timer.switchesOnAfter;
  const send = (message: object) => lamp.receive({ type: 'routine', ...message }, 'cloud');
  for (const { id } of lamp.slots) await send({ action: 'delete', id });
  await send({ action: 'put', id: timer.slot, commands: teaTimerCommands(duration / 1000) });
  await send({ action: 'put', id: routine.slot, commands: wakeupRoutineCommands() });
  await send({ action: 'put', id: deletedRoutine.slot, commands: wakeupRoutineCommands() });

  const { settings } = home.cloud.storedAccount;
  const ids = [lamp.deviceId];
  settings.routines = [createWakeupRoutine(ids, { id: routine.slot })];
  settings.timers = [
    createTeaTimer(ids, { id: timer.slot, duration, runningUntil: Date.now() + duration, savedDevices: ids }),
  ];
}
