import { beforeEach, describe, expect, it } from 'vitest';
import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerActions } from '#/devices/schedules/timersSlice';
import { createTeaTimer, teaTimerCommands } from '../testing/schedules';
import { changeWithoutSaving } from './testing/changeWithoutSaving';
import { at, getTimerEnds, openTeaHome, teaChangedAt } from './testing/openTeaHome';

// Lamps count down timers themselves. Another phone that finds an unknown timer on a lamp deletes it there, even if this
// phone has just started it. The app then starts it again for the time that is left.
//
// In each test, this phone has started a tea timer of five minutes on two lamps at 12:00, which store it in slot 5.
// `openRoutineHome.ts` explains how this phone learns of another phone's change.

const stoppedTea = createTeaTimer(['hall', 'attic'], { id: 5 });
const runningTea = { ...stoppedTea, runningUntil: at('12:05'), savedDevices: ['hall', 'attic'] };

let home: ReturnType<typeof openTeaHome>;
beforeEach(() => {
  home = openTeaHome();
});

describe('a new timer that another phone has deleted from a lamp', () => {
  const withoutTimer = { routines: [], timers: [] };
  beforeEach(() => {
    changeWithoutSaving(() => home.store.dispatch(timerActions.addTimer(runningTea)));
    home.hallLamp.clearSlot(5);
  });

  it('is started again', async () => {
    await home.pass(10_000);
    applyReceivedSettings(withoutTimer);
    await home.untilAnswered();

    expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:05:00' });
  });

  it('is started again as soon as the lamp is back, if it was out of reach', async () => {
    home.setConnection('hall', { status: 'unreachable' });
    applyReceivedSettings(withoutTimer);
    await home.pass(120_000);
    expect(getTimerEnds(home.hallLamp)).toEqual({});

    home.setConnection('hall');
    await home.untilAnswered();

    expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:05:00' });
  });
});

describe('after 20 seconds, a timer that another phone has deleted from a lamp', () => {
  // After 15 seconds, a change can no longer be on its way to the cloud.
  it('is started again if the cloud lacks its start', async () => {
    home.store.dispatch(timerActions.addTimer(stoppedTea));
    changeWithoutSaving(() => home.store.dispatch(timerActions.updateTimer(runningTea)));
    home.hallLamp.clearSlot(5);
    await home.pass(20_000);

    home.replaceSettingsInCloud({ timers: [stoppedTea] });
    await homeSync.run();
    await home.untilAnswered();

    expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:05:00' });
  });

  it('stays deleted if the cloud only lacks its new name', async () => {
    home.store.dispatch(timerActions.addTimer(runningTea));
    const renamedTea = { ...runningTea, name: 'Green tea' };
    changeWithoutSaving(() => home.store.dispatch(timerActions.updateTimer(renamedTea)));
    home.hallLamp.clearSlot(5);
    await home.pass(20_000);

    home.replaceSettingsInCloud({ timers: [runningTea] });
    await homeSync.run();
    await home.untilUpdated();

    expect(getTimerEnds(home.hallLamp)).toEqual({});
  });
});

describe('a timer that was just started on this phone', () => {
  beforeEach(() => {
    home.store.dispatch(timerActions.addTimer(stoppedTea));
    changeWithoutSaving(() => home.store.dispatch(timerActions.updateTimer(runningTea)));
  });

  it('is deleted from its lamps when another phone removes it without knowing of its start', async () => {
    const UNKNOWN_CREATION_TIME = 0;
    const times = { timers: { 5: { removed: { [UNKNOWN_CREATION_TIME]: at('12:00') } } } };

    applyReceivedSettings({ timers: [], configuration: { times } });
    await home.untilUpdated();

    expect(getTimerEnds(home.hallLamp)).toEqual({});
    expect(getTimerEnds(home.atticLamp)).toEqual({});
  });

  it('keeps running if another phone stops it and at once starts it again', async () => {
    await home.pass(2000);
    const restartedTea = { ...runningTea, runningUntil: at('12:05:02') };
    for (const lamp of [home.hallLamp, home.atticLamp]) lamp.fillSlot(5, teaTimerCommands(300));

    // The other phone has saved its new start in the cloud, but only the report of the stop has arrived.
    home.replaceSettingsInCloud({ timers: [restartedTea], configuration: teaChangedAt('12:00:02') });
    applyReceivedSettings({ timers: [stoppedTea], configuration: teaChangedAt('12:00:01') });
    expect(home.store.getState().timers[5]).toEqual(stoppedTea);
    await home.untilUpdated();

    expect(getTimerEnds(home.hallLamp)).toEqual({ 5: '12:05:02' });
  });
});
