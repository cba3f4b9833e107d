import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, tea, teaCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { timerCommands } from './timerCommands';

// The timer `tea` takes five minutes. Devices store it in slot 5.

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

async function start(timer: Timer): Promise<string[]> {
  const started = timerCommands.addTimerToDevice(timer);
  await home.untilAnswered();
  return started;
}

async function stop(timer: Timer): Promise<void> {
  const stopped = timerCommands.deleteTimerFromDevice(timer);
  // The caller handles a rejection only after the devices have had time to answer.
  stopped.catch(() => {});
  await home.untilAnswered();
  return stopped;
}

describe('a new timer', () => {
  it('switches its lamps when the time is up', async () => {
    await start(tea(['lamp']));
    expect(lamp.received).toEqual([
      { type: 'routine', action: 'put', id: '5', scene: '', commands: teaCommands() },
    ]);

    home.clock.advance(300_000);
    expect(lamp.executed).toEqual(['s 1', 'gbr 127 500']);
  });

  it('is only sent to the lamps of a room that are within reach', async () => {
    const away = home.addDevice('away');
    home.connect(away, { status: 'unreachable' });
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

    expect(await start(tea(['lamp', 'away', 'purifier']))).toEqual(['lamp']);

    expect(away.received).toEqual([]);
    expect(purifier.received).toEqual([]);
  });

  it('names the scene that it starts', async () => {
    const task = { ...lampTask(['lamp']), lampTask: { power: true, brightness: 0, sceneId: 100 } };
    await start(tea([], { tasks: [task] }));
    expect(lamp.received).toMatchObject([{ scene: '100' }]);
  });

  it('is deleted from all devices again if one of them is full', async () => {
    home.addDevice('full', { slotCount: 0 });
    const mute = home.addDevice('mute');
    mute.loseAnswers();

    const started = timerCommands.addTimerToDevice(tea(['lamp', 'full', 'mute']));
    const refused = expect(started).rejects.toBe('No routine slots left');
    await home.pass(10_050); // the app waits ten seconds for the lamp that doesn't answer
    await refused;

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
    expect(mute.stored).toEqual({});
  });
});

describe('a timer that is stopped', () => {
  it('is deleted from the devices that have it, even if they were removed from it', async () => {
    const removed = home.addDevice('removed');
    const added = home.addDevice('added');
    await start(tea(['lamp', 'removed']));

    await stop(tea(['lamp', 'added'], { savedDevices: ['lamp', 'removed'] }));

    expect(lamp.stored).toEqual({});
    expect(removed.stored).toEqual({});
    expect(added.received).toEqual([]);
  });

  it('may already have ended on its devices', async () => {
    await expect(stop(tea(['lamp'], { savedDevices: ['lamp'] }))).resolves.toBeUndefined();
  });

  it('reports a device that refuses to delete it', async () => {
    lamp.refuse('Busy', 'delete');
    await expect(stop(tea(['lamp'], { savedDevices: ['lamp'] }))).rejects.toBe('Busy');
  });
});

describe('a timer that is stopped while its lamp is out of reach', () => {
  let worker: RoutineQueueWorker;
  beforeEach(async () => {
    worker = new RoutineQueueWorker();
    await start(tea(['lamp']));
    home.connect(lamp, { status: 'unreachable' });
    const stopped = tea(['lamp'], { runningUntil: 0, savedDevices: ['lamp'] });
    home.store.dispatch(timerActions.updateTimer(stopped));
    await stop(stopped);
    home.connect(lamp);
  });
  afterEach(() => worker.stop());

  it('is deleted when the lamp is back', async () => {
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    expect(home.store.getState().timers[5]?.savedDevices).toEqual([]);
  });

  it('is not deleted if it was started again in the meantime', async () => {
    await start(tea(['lamp']));
    await home.pass(5000);
    expect(lamp.stored).toEqual({ 5: teaCommands() });
  });
});
