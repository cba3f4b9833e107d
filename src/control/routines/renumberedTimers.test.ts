import { beforeEach, expect, it } from 'vitest';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { timerActions } from '#/devices/schedules/timersSlice';
import { createTeaTimer } from '../testing/schedules';
import { at, getTimerEnds, openTeaHome } from './testing/openTeaHome';

// Lamps store a timer in the slot with its number. If two phones start new timers with the same number, the second one
// replaces the first one on their lamps. The app then gives its own timer another number, so that both can run.
//
// In each test, this phone's tea timer has just changed from 5 to 6. It ends at 12:05. Both lamps still have it in slot 5.

const stoppedTea = createTeaTimer(['hall', 'attic'], { id: 6 });
const runningTea = { ...stoppedTea, runningUntil: at('12:05'), savedDevices: ['hall', 'attic'] };

let home: ReturnType<typeof openTeaHome>;
beforeEach(() => {
  home = openTeaHome();
});

it('lamps get a timer with its new number, and the other phone’s timer with the old one', async () => {
  // In the hall, the tea has replaced the eggs of the other phone.
  const eggs = createTeaTimer(['hall'], { id: 5, runningUntil: at('12:10'), savedDevices: ['hall'] });

  home.store.dispatch(timerActions.setTimers({ 5: eggs, 6: runningTea }));
  home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
  await home.untilAnswered();

  expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:10:00', 6: '12:05:00' });
  expect(getTimerEnds(home.atticLamp)).toEqual({ 6: '12:05:00' });
});

it('lamps lose a timer that was stopped before they got its new number', async () => {
  home.breakCloud(); // The app has to read the cloud before it sends the new number.
  home.store.dispatch(timerActions.setTimers({ 6: runningTea }));
  home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
  await home.untilUpdated();

  home.store.dispatch(timerActions.updateTimer(stoppedTea));
  home.replaceSettingsInCloud({});
  await home.pass(10_000);

  expect(getTimerEnds(home.hallLamp)).toEqual({});
  expect(getTimerEnds(home.atticLamp)).toEqual({});
});

it('a timer is stopped everywhere if one of its lamps has no free slot left for its new number', async () => {
  home.hallLamp.refuse('No routine slots left', 'put');

  home.store.dispatch(timerActions.setTimers({ 6: runningTea }));
  home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
  await home.untilAnswered();

  expect(home.store.getState().timers[6]).toEqual({ ...stoppedTea, runningUntil: 0, savedDevices: [] });
  expect(getTimerEnds(home.hallLamp)).toEqual({});
  expect(getTimerEnds(home.atticLamp)).toEqual({});
});
