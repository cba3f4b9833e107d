import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, tea, teaCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { timerCommands } from './timerCommands';

// Lamps count down timers themselves. The timer `tea` takes five minutes, and lamps store it in the slot 5.

const FIVE_MINUTES = 300_000;

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

describe('a new timer', () => {
  it('is stored on its lamps', async () => {
    await start(tea(['lamp']));
    // The commands wait for 300 seconds, then switch the lamp on and dim it.
    expect(lamp.received).toEqual([
      { type: 'routine', action: 'put', id: '5', scene: '', commands: 'R 300;s 1;gbr 127 500;p 500;' },
    ]);
  });

  it('switches its lamps on and dims them when the time is up', async () => {
    await start(tea(['lamp']));

    home.clock.advance(FIVE_MINUTES - 1000);
    expect(lamp.executed).toEqual([]);

    home.clock.advance(1000);
    expect(lamp.executed).toEqual(['s 1', 'gbr 127 500']); // on, and to half of the brightness within 500 ms
  });

  it('names the scene that it starts', async () => {
    const task = { ...lampTask(['lamp']), lampTask: { power: true, brightness: 0, sceneId: 100 } };
    await start({ ...tea(['lamp']), tasks: [task] });
    expect(lamp.received).toMatchObject([{ scene: '100' }]);
  });

  it('is only sent to lamps, and only to those within reach', async () => {
    const away = home.addDevice('away');
    home.connect(away, { status: 'unreachable' });
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

    expect(await start(tea(['lamp', 'away', 'purifier']))).toEqual(['lamp']);

    expect(away.received).toEqual([]);
    expect(purifier.received).toEqual([]);
  });

  it('is deleted from its other lamps if one lamp is full', async () => {
    home.addDevice('full', { slotCount: 0 });

    await expect(start(tea(['lamp', 'full']))).rejects.toBe('No routine slots left');

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('is then also deleted from a lamp that has stored it, but whose answer was lost', async () => {
    home.addDevice('full', { slotCount: 0 });
    const lampWithLostAnswers = home.addDevice('lamp with lost answers');
    lampWithLostAnswers.loseAnswers();

    const started = startAndWaitForLostAnswers(tea(['lamp', 'full', 'lamp with lost answers']));
    await expect(started).rejects.toBe('No routine slots left');

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lampWithLostAnswers.stored).toEqual({});
  });
});

describe('a timer that is stopped', () => {
  it('is deleted from all lamps that have it, even if the user has removed them from its tasks', async () => {
    const removed = home.addDevice('removed');
    const added = home.addDevice('added');
    await start(tea(['lamp', 'removed']));

    const editedTimer = tea(['lamp', 'added'], runningOn('lamp', 'removed'));
    await stop(editedTimer);

    expect(lamp.stored).toEqual({});
    expect(removed.stored).toEqual({});
    expect(added.received).toEqual([]);
  });

  it('causes no error if it has already ended on its lamps', async () => {
    expect(lamp.stored).toEqual({});
    await expect(stop(tea(['lamp'], runningOn('lamp')))).resolves.toBeUndefined();
  });

  it('reports a lamp that refuses to delete it', async () => {
    lamp.refuse('Busy', 'delete');
    await expect(stop(tea(['lamp'], runningOn('lamp')))).rejects.toBe('Busy');
  });
});

describe('a timer that is stopped while its lamp is out of reach', () => {
  let worker: RoutineQueueWorker;
  beforeEach(async () => {
    worker = new RoutineQueueWorker();
    await start(tea(['lamp']));

    home.connect(lamp, { status: 'unreachable' });
    const stopped = tea(['lamp'], { runningUntil: 0, ...runningOn('lamp') });
    home.store.dispatch(timerActions.updateTimer(stopped));
    await stop(stopped);
    expect(lamp.stored).toEqual({ 5: teaCommands() });

    home.connect(lamp);
  });
  afterEach(() => worker.stop());

  it('is deleted when the lamp is back', async () => {
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    expect(home.store.getState().timers[5]?.savedDevices).toEqual([]);
  });

  it('is not deleted if the user has started it again in the meantime', async () => {
    await start(tea(['lamp']));
    await home.pass(5000);
    expect(lamp.stored).toEqual({ 5: teaCommands() });
  });
});

/** Says which lamps have stored a timer. They can differ from those in its tasks, which the user may have edited since. */
function runningOn(...savedDevices: string[]): Partial<Timer> {
  return { savedDevices };
}

async function start(timer: Timer): Promise<string[]> {
  const started = timerCommands.addTimerToDevice(timer);
  started.catch(() => {}); // the test handles a rejection, but only after the devices have answered
  await home.untilAnswered();
  return started;
}

async function startAndWaitForLostAnswers(timer: Timer): Promise<string[]> {
  const LONGEST_WAIT_FOR_AN_ANSWER = 10_000;
  const started = timerCommands.addTimerToDevice(timer);
  started.catch(() => {}); // as above
  await home.pass(LONGEST_WAIT_FOR_AN_ANSWER + 50);
  return started;
}

async function stop(timer: Timer): Promise<void> {
  const stopped = timerCommands.deleteTimerFromDevice(timer);
  stopped.catch(() => {}); // as above
  await home.untilAnswered();
  return stopped;
}
