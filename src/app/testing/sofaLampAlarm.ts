import { createWakeupRoutine } from '#/control/testing/schedules';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { home, type Phone } from './phonesOfOneCloud';

/** Creates an alarm with the number 201, which switches on the sofa lamp at 6:30, or at half past another hour. */
export const createSofaLampAlarm = ({ hour = 6 } = {}): Routine =>
  createWakeupRoutine([home.device('Sofa lamp').deviceId], { hour });

/** Changes the alarm on a phone, which also stores it on the lamp as soon as the phone reaches the lamp. */
export function setSofaLampAlarm(phone: Phone, { hour }: { hour: number }): void {
  const alarm = createSofaLampAlarm({ hour });
  phone.store.dispatch(phone.routineActions.updateRoutine(alarm));
  storeAlarmOnLamp(phone, alarm);
}

/** Makes a phone store an alarm on its lamp, as the app's editor does. */
export const storeAlarmOnLamp = ({ routineCommands }: Phone, alarm: Routine) =>
  routineCommands.addRoutineToAllDevices(alarm, []);

/** The hour of the alarm that the sofa lamp has stored, as in "C 30 7 …" for 7:30. */
export const getAlarmHourOnSofaLamp = () =>
  Number(/^C 30 (\d+) /.exec(home.device('Sofa lamp').slots[0]?.commands ?? '')?.[1]);
