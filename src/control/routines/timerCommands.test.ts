import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, lampTask, teaTimerCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { timerCommands } from './timerCommands';

// Lamps count down timers themselves. The tea timer takes five minutes. It has the number 5, and lamps store it in the
// slot with the same number. In a timer's `savedDevices`, the app notes which lamps have stored it.

const FIVE_MINUTES = 300_000;
/** Enough time for the lamps to answer a few commands. */
const LONGER_THAN_AN_ANSWER = 50;

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

describe('a new timer', () => {
  it('is stored on its lamps', async () => {
    await start(createTeaTimer(['lamp']));
    // The commands wait for 300 seconds, switch the lamp on, dim it within 500 ms, and wait until that is done.
    expect(lamp.received).toEqual([
      { type: 'routine', action: 'put', id: '5', scene: '', commands: 'R 300;s 1;gbr 127 500;p 500;' },
    ]);
  });

  it('switches its lamps on and dims them when the time is up', async () => {
    await start(createTeaTimer(['lamp']));

    home.clock.advance(FIVE_MINUTES - 1000);
    expect(lamp.executed).toEqual([]);

    home.clock.advance(1000);
    expect(lamp.executed).toEqual(['s 1', 'gbr 127 500']); // on, and to half of the brightness within 500 ms
  });

  it('names the scene that it starts', async () => {
    const task = { ...lampTask(['lamp']), lampTask: { power: true, brightness: 0, sceneId: 100 } };
    await start({ ...createTeaTimer(['lamp']), tasks: [task] });
    expect(lamp.received).toMatchObject([{ scene: '100' }]);
  });

  it('is only sent to lamps, and only to those within reach', async () => {
    const away = home.addDevice('away');
    home.connect(away, { status: 'unreachable' });
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

    const storedOnDevices = await start(createTeaTimer(['lamp', 'away', 'purifier']));

    expect(storedOnDevices).toEqual(['lamp']);
    expect(away.received).toEqual([]);
    expect(purifier.received).toEqual([]);
  });
});

describe('a new timer that one of its lamps can’t store, because it is full,', () => {
  beforeEach(() => {
    home.addDevice('full', { slotCount: 0 });
  });

  it('is deleted from its other lamps', async () => {
    await expect(start(createTeaTimer(['lamp', 'full']))).rejects.toBe('No routine slots left');

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('is also deleted from a lamp that has stored it, but whose answer was lost', async () => {
    const lampWithLostAnswers = home.addDevice('lamp with lost answers');
    lampWithLostAnswers.loseAnswers();

    const started = startAndWaitForLostAnswers(createTeaTimer(['lamp', 'full', 'lamp with lost answers']));
    await expect(started).rejects.toBe('No routine slots left');

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lampWithLostAnswers.stored).toEqual({});
  });
});

describe('a timer that is stopped', () => {
  it('is deleted from the lamps that have stored it, even if the user has edited its lamps since', async () => {
    const removed = home.addDevice('removed');
    const added = home.addDevice('added');
    await start(createTeaTimer(['lamp', 'removed']));

    const lampsNow = ['lamp', 'added'];
    const editedTimer = createTeaTimer(lampsNow, { savedDevices: ['lamp', 'removed'] });
    await stop(editedTimer);

    expect(lamp.stored).toEqual({});
    expect(removed.stored).toEqual({});
    expect(added.received).toEqual([]);
  });

  it('causes no error if it has already ended on its lamps', async () => {
    await start(createTeaTimer(['lamp']));
    home.clock.advance(FIVE_MINUTES);
    expect(lamp.stored).toEqual({}); // Lamps delete a timer when its time is up.

    await expect(stop(createTeaTimer(['lamp'], { savedDevices: ['lamp'] }))).resolves.toBeUndefined();
  });

  it('reports a lamp that refuses to delete it', async () => {
    lamp.refuse('Busy', 'delete');
    await expect(stop(createTeaTimer(['lamp'], { savedDevices: ['lamp'] }))).rejects.toBe('Busy');
  });
});

describe('a timer that is stopped while its lamp is out of reach', () => {
  /** Deletes the timer later. */
  let worker: RoutineQueueWorker;
  beforeEach(async () => {
    worker = new RoutineQueueWorker();
    await start(createTeaTimer(['lamp']));

    home.connect(lamp, { status: 'unreachable' });
    // The app shows the timer as stopped, although the lamp can't delete it yet.
    const stoppedTimer = createTeaTimer(['lamp'], { runningUntil: 0, savedDevices: ['lamp'] });
    home.store.dispatch(timerActions.updateTimer(stoppedTimer));
    await stop(stoppedTimer);
    expect(lamp.stored).toEqual({ 5: teaTimerCommands() }); // The lamp still has the timer.

    home.connect(lamp);
  });
  afterEach(() => worker.stop());

  it('is deleted when the lamp is back', async () => {
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    expect(home.store.getState().timers[5]?.savedDevices).toEqual([]);
  });

  it('is not deleted if the user has started it again in the meantime', async () => {
    await start(createTeaTimer(['lamp']));
    await home.pass(5000);
    expect(lamp.stored).toEqual({ 5: teaTimerCommands() });
  });
});

function start(timer: Timer): Promise<string[]> {
  return finish(timerCommands.addTimerToDevice(timer), LONGER_THAN_AN_ANSWER);
}

function startAndWaitForLostAnswers(timer: Timer): Promise<string[]> {
  const LONGER_THAN_THE_TIMEOUT = 10_050;
  return finish(timerCommands.addTimerToDevice(timer), LONGER_THAN_THE_TIMEOUT);
}

function stop(timer: Timer): Promise<void> {
  return finish(timerCommands.deleteTimerFromDevice(timer), LONGER_THAN_AN_ANSWER);
}

/** Lets this time pass, and then returns the result or throws the error. */
async function finish<T>(result: Promise<T>, milliseconds: number): Promise<T> {
  result.catch(() => {}); // Until the time has passed, nothing else handles an error.
  await home.pass(milliseconds);
  return result;
}
