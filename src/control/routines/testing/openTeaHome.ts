import type { TestDevice } from '../../testing/openTestHome';
import { teaTimerCommands } from '../../testing/schedules';
import { scheduleConflictSagas } from '../scheduleConflictSagas';
import { openRoutineHome } from './openRoutineHome';

/** Returns a time on the day of the tests, such as `at('12:05')`. */
export const at = (time: string) => Date.parse(`2026-06-01T${time}Z`);

/** Opens a home at 12:00. Two lamps have just stored a tea timer of five minutes in slot 5, but the app has no timer yet. */
export function openTeaHome() {
  const home = openRoutineHome();
  home.store.runSaga(scheduleConflictSagas);
  const hallLamp = home.addDevice('hall');
  const atticLamp = home.addDevice('attic');
  for (const lamp of [hallLamp, atticLamp]) lamp.fillSlot(5, teaTimerCommands(300));
  return { ...home, hallLamp, atticLamp };
}

/** Returns what phones save together with a tea timer that was last started or stopped at this time, such as "12:00". */
export const teaChangedAt = (time: string) => ({
  times: { timers: { 5: { parts: { 'runningUntil+savedDevices': at(time) } } } },
});

/** Returns when each timer on a lamp ends, by slot, such as `{ 5: '12:05:00' }`. */
export const getTimerEnds = ({ slots }: TestDevice): Record<number, string> =>
  Object.fromEntries(slots.stored.map(({ id, due }) => [id, new Date(due!).toISOString().slice(11, 19)]));
