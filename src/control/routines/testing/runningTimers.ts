import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { dispatch } from '#/core/store/storeAccess';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';

/** The part of a timer that changes when it is started or stopped. Each part has its own change time. */
export const RUN = 'runningUntil+savedDevices';

/** Replaces all timers in the app. Nothing is sent to the lamps. */
export function storeInApp(...timers: Timer[]): void {
  dispatch(timerActions.setTimers(Object.fromEntries(timers.map((timer) => [timer.id, timer]))));
}

/** Returns the home's settings after another phone has started or stopped a timer, by default just now. */
export function changedByOtherPhone(timer: Timer, { secondsFromNow = 0 } = {}): SettingsPart {
  const parts = { [RUN]: Date.now() + 1000 * secondsFromNow };
  return { timers: [timer], configuration: { times: { timers: { [timer.id]: { parts } } } } };
}

/** Returns the home's settings after another phone has just removed its only timer. */
export function removedByOtherPhone({ id }: Timer): SettingsPart {
  const CREATED_AT = 0; // unknown
  const removed = { [CREATED_AT]: Date.now() };
  return { timers: [], configuration: { times: { timers: { [id]: { removed } } } } };
}
