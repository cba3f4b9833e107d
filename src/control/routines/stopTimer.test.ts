import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, lampTask, teaTimerCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { timerCommands } from './timerCommands';

/** The number of the timer, and also of its slot on lamps. */
const TEA_TIMER = 5;

let home: TestHome;
let hallLamp: TestDevice;
let atticLamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  hallLamp = home.addDevice('hall');
  atticLamp = home.addDevice('attic');
});
afterEach(() => home.close());

describe('when the user stops a timer,', () => {
  it('all its lamps delete it', async () => {
    const timer = runTimerOn('hall', 'attic');

    await stop(timer);

    expect(hallLamp.stored).toEqual({});
    expect(atticLamp.stored).toEqual({});
  });

  it('its lamp deletes it even if the user has chosen another lamp for the next time', async () => {
    const timer = runTimerOn('hall');
    chooseLampForNextTime(timer, 'attic');

    await stop(timer);

    expect(hallLamp.stored).toEqual({});
    expect(atticLamp.received).toEqual([]);
  });

  it('there is no error if it has already ended on its lamp', async () => {
    const timer = runTimerOn('hall');
    hallLamp.clearSlot(TEA_TIMER);

    await expect(stop(timer)).resolves.toBeUndefined();
  });

  it('there is an error if its lamp refuses to delete it', async () => {
    const timer = runTimerOn('hall');
    hallLamp.refuse('Busy', 'delete');

    await expect(stop(timer)).rejects.toBe('Busy');
  });
});

describe('when the user stops a timer while its lamp is out of reach,', () => {
  let worker: RoutineQueueWorker;
  beforeEach(() => {
    worker = new RoutineQueueWorker(); // sends the deletion when the lamp is back
  });
  afterEach(() => worker.stop());

  it('the lamp deletes it as soon as it is back', async () => {
    const timer = runTimerOn('hall');
    home.connect(hallLamp, { status: 'unreachable' });
    await stop(timer);
    expect(hallLamp.stored).toEqual({ [TEA_TIMER]: teaTimerCommands() });

    home.connect(hallLamp);
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({});
    const lampsWithTimer = home.store.getState().timers[TEA_TIMER]?.savedDevices;
    expect(lampsWithTimer).toEqual([]);
  });

  it('the lamp keeps the next run if the user starts the timer again as soon as the lamp is back', async () => {
    const timer = runTimerOn('hall');
    home.connect(hallLamp, { status: 'unreachable' });
    await stop(timer);

    home.connect(hallLamp);
    await start({ ...timer, duration: 200_000 }); // before the app has deleted the old run of 300 seconds
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({ [TEA_TIMER]: teaTimerCommands(200) });
  });
});

/** Returns a timer that is running on these lamps. */
function runTimerOn(...lamps: ('hall' | 'attic')[]): Timer {
  if (lamps.includes('hall')) hallLamp.fillSlot(TEA_TIMER, teaTimerCommands());
  if (lamps.includes('attic')) atticLamp.fillSlot(TEA_TIMER, teaTimerCommands());
  return createTeaTimer(lamps, { savedDevices: lamps });
}

/** Changes where the timer will start next time. It is still running on its old lamps. */
function chooseLampForNextTime(timer: Timer, lamp: 'attic'): void {
  timer.tasks = [lampTask([lamp])];
}

/** Starts a timer on its lamps. */
async function start(timer: Timer): Promise<void> {
  await Promise.all([timerCommands.addTimerToDevice(timer), home.untilAnswered()]);
}

/** Stops a timer on its lamps, and then in the app. */
async function stop(timer: Timer): Promise<void> {
  await Promise.all([timerCommands.deleteTimerFromDevice(timer), home.untilAnswered()]);
  home.store.dispatch(timerActions.updateTimer({ ...timer, runningUntil: 0 }));
}
