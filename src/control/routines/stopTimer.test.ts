import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, teaTimerCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { timerCommands } from './timerCommands';

// The tea timer is stored in slot 5 of its lamps. Its field `savedDevices` lists the lamps that have stored it.

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  lamp.fillSlot(5, teaTimerCommands());
});
afterEach(() => home.close());

const timer = createTeaTimer(['lamp'], { savedDevices: ['lamp'] });

/** Stops a timer, and waits for the answers of its lamps. */
async function stop(stoppedTimer: Timer): Promise<void> {
  const result = timerCommands.deleteTimerFromDevice(stoppedTimer);
  result.catch(() => {}); // The caller handles errors later.
  await home.pass(50);
  return result;
}

describe('when the user stops a timer,', () => {
  it('its lamp deletes it', async () => {
    await stop(timer);
    expect(lamp.stored).toEqual({});
  });

  it('each lamp that has stored it deletes it', async () => {
    const otherLamp = home.addDevice('other');
    otherLamp.fillSlot(5, teaTimerCommands());
    await stop({ ...timer, savedDevices: ['lamp', 'other'] });

    expect(lamp.stored).toEqual({});
    expect(otherLamp.stored).toEqual({});
  });

  it('its lamp deletes it even if the user has chosen another lamp since', async () => {
    const otherLamp = home.addDevice('other');
    await stop(createTeaTimer(['other'], { savedDevices: ['lamp'] }));

    expect(lamp.stored).toEqual({});
    expect(otherLamp.received).toEqual([]);
  });

  it('there is no error if it has already ended on its lamp', async () => {
    lamp.clearSlot(5);
    await expect(stop(timer)).resolves.toBeUndefined();
  });

  it('there is an error if its lamp refuses to delete it', async () => {
    lamp.refuse('Busy', 'delete');
    await expect(stop(timer)).rejects.toBe('Busy');
  });
});

describe('a timer that was stopped while its lamp was out of reach', () => {
  let worker: RoutineQueueWorker;
  beforeEach(async () => {
    worker = new RoutineQueueWorker(); // deletes the timer later
    home.connect(lamp, { status: 'unreachable' });
    home.store.dispatch(timerActions.updateTimer({ ...timer, runningUntil: 0 })); // The app shows it as stopped.
    await stop(timer);
  });
  afterEach(() => worker.stop());

  it('is deleted when the lamp is back', async () => {
    expect(lamp.stored).toEqual({ 5: teaTimerCommands() });

    home.connect(lamp);
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
    expect(home.store.getState().timers[5]?.savedDevices).toEqual([]);
  });

  it('is not deleted if the user has started it again for 200 seconds', async () => {
    home.connect(lamp);
    void timerCommands.addTimerToDevice({ ...timer, duration: 200_000 });
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 5: teaTimerCommands(200) });
  });
});
