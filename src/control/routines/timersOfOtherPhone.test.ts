import { beforeEach, describe, expect, it } from 'vitest';
import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { createTeaTimer } from '../testing/schedules';
import { queueCheck } from './slotQueue';
import { at, getTimerEnds, openTeaHome, teaChangedAt } from './testing/openTeaHome';
import { applyDerivedChange, timerCommands } from './timerCommands';

// Lamps count down timers themselves. The app deletes timers that it doesn't know from lamps. If it then learns that
// another phone had just started such a timer, it starts the timer again for the time that is left.
//
// In each test, another phone has started a tea timer of five minutes on two lamps at 12:00, which store it in slot 5.
// This phone has deleted it from the lamp in the hall by mistake. Then the other phone's report arrives, as explained in
// `openRoutineHome.ts`.

const stoppedTea = createTeaTimer(['hall', 'attic'], { id: 5 });
const runningTea = { ...stoppedTea, runningUntil: at('12:05'), savedDevices: ['hall', 'attic'] };

let home: ReturnType<typeof openTeaHome>;
beforeEach(async () => {
  home = openTeaHome();

  home.store.dispatch(timerActions.addTimer(stoppedTea)); // The app doesn't know of the start yet.
  queueCheck('hall', 5);
  await passUntil('12:00:05');
  expect(getTimerEnds(home.hallLamp)).toEqual({});
});

const passUntil = (time: string) => home.pass(at(time) - Date.now());

/** Receives what the other phone reports after it has started or stopped the tea timer. */
const receiveReport = (tea: Timer, { changedAt }: { changedAt: string }): void =>
  applyReceivedSettings({ timers: [tea], configuration: teaChangedAt(changedAt) });

// The app only restores timers that it has deleted since their start. A fast clock reports that start too late.
it.each([
  ['right', { changedAt: '12:00' }],
  ['a second fast', { changedAt: '12:00:01' }],
])('the timer is started again only in the hall if the other phone’s clock is %s', async (_, start) => {
  receiveReport(runningTea, start);
  await home.untilAnswered();

  expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:05:00' });
  expect(home.atticLamp.received).toEqual([]);
});

describe('if lamps have no free slot left to start the timer again, the app stores', () => {
  beforeEach(() => {
    for (const lamp of [home.hallLamp, home.atticLamp]) lamp.refuse('No routine slots left', 'put');
  });

  it('that it only runs in the attic', async () => {
    receiveReport(runningTea, { changedAt: '12:00' });
    await home.untilAnswered();

    expect(home.store.getState().timers[5]).toEqual({ ...runningTea, savedDevices: ['attic'] });
  });

  it('that it has stopped if the app has also deleted it in the attic', async () => {
    queueCheck('attic', 5);
    await home.untilUpdated();
    expect(getTimerEnds(home.atticLamp)).toEqual({});

    receiveReport(runningTea, { changedAt: '12:00' });
    await home.untilAnswered();

    expect(home.store.getState().timers[5]).toEqual({ ...stoppedTea, runningUntil: 0, savedDevices: [] });
  });
});

it('the timer isn’t started again while the user is stopping it, even if another lamp is slow to stop', async () => {
  receiveReport(runningTea, { changedAt: '12:00' });
  await home.pass(1); // The app has sent its first commands, but no lamp has answered.

  home.atticLamp.ignore();
  timerCommands.deleteTimerFromDevice(runningTea).catch(() => {}); // fails because of the lamp in the attic
  await home.untilUpdated();

  expect(getTimerEnds(home.hallLamp)).toEqual({});
});

it('the timer still switches the lamp on at its end, even if the lamp is slightly late', async () => {
  await passUntil('12:00:05.400'); // The app can only send whole seconds, so the lamp gets 295 instead of 294.6.
  receiveReport(runningTea, { changedAt: '12:00' });

  await passUntil('12:05:00');
  applyDerivedChange(5, { runningUntil: 0, savedDevices: [] }); // as the app does when a timer has ended
  expect(home.hallLamp.executed).toEqual([]);

  await passUntil('12:05:01');
  expect(home.hallLamp.executed).toEqual(['s 1', 'gbr 127 500']); // on, and dimmed
});

it('a timer that was started again is deleted only once when the other phone stops it', async () => {
  receiveReport(runningTea, { changedAt: '12:00' });
  await home.untilAnswered();
  expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:05:00' });

  receiveReport(stoppedTea, { changedAt: '12:00:05' });
  await home.untilUpdated();
  expect(getTimerEnds(home.hallLamp)).toEqual({});
  home.hallLamp.takeCommands();

  // The next change of the timer doesn't lead to another deletion.
  home.store.dispatch(timerActions.updateTimer({ ...stoppedTea, name: 'Green tea' }));
  await home.untilUpdated();

  expect(home.hallLamp.takeCommands()).toEqual([]);
});
