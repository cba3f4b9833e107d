/*
 * Checks which commands timers cause on simulated lamps, and what the caller's promise reports.
 * Each test opens a new home with one lamp, calls `timerCommands` directly, and then compares what
 * the lamps have received or stored. Lamps only answer when the test's clock moves on, so most
 * tests start a command without awaiting it, and let `untilAnswered` pass the time. The last group
 * also depends on the worker that `openRoutineHome` starts, as it deals with work left over from a
 * lamp that was out of reach.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { timerActions } from '#/devices/schedules/timersSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createTeaTimer, lampTask, teaTimerCommands } from '../testing/schedules';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { timerCommands } from './timerCommands';

// The tea timer switches its lamps on after five minutes, and dims them. The lamps count down themselves. They store the
// timer in slot 5.

let home: RoutineHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp');
});

describe('a new timer', () => {
  it('is stored on its lamp', async () => {
    void timerCommands.addTimerToDevice(createTeaTimer(['lamp']));
    await home.untilAnswered();

    const commands = [
      'R 300;', // After 300 seconds,
      's 1;', // switch on,
      'gbr 127 500;', // dim to 127 of 255 within 500 ms,
      'p 500;', // and wait 500 ms for that.
    ].join('');
    // Comparing the whole list also shows that the lamp got exactly one command. The slot is sent
    // as a string, although the timer's id is a number.
    expect(lamp.received).toEqual([{ type: 'routine', action: 'put', id: '5', scene: '', commands }]);
  });

  it('names the scene that it starts', async () => {
    const timer = createTeaTimer(['lamp']);
    timer.tasks[0]!.lampTask = { power: true, brightness: 0, sceneId: 100 };

    void timerCommands.addTimerToDevice(timer);
    await home.untilAnswered();

    expect(lamp.received).toMatchObject([{ scene: '100' }]);
  });

  it('is only sent to lamps within reach', async () => {
    const away = home.addDevice('away');
    home.setConnection('away', { status: 'unreachable' });
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA }); // The timer's task is for lamps.

    const start = timerCommands.addTimerToDevice(createTeaTimer(['lamp', 'away', 'purifier']));
    await home.untilAnswered();

    // The promise returns the lamps that got the timer, so skipped devices are left out without
    // causing an error.
    await expect(start).resolves.toEqual(['lamp']);
    expect(away.received).toEqual([]);
    expect(purifier.received).toEqual([]);
  });
});

describe('a timer that can’t be started is deleted again', () => {
  // The app waits up to ten seconds for a lamp. In these tests, the time passes at once.
  beforeEach(() => void vi.setTimerTickMode('nextTimerAsync'));

  it('if another of its lamps has no free slot', async () => {
    home.addDevice('full', { slotCount: 0 });

    const start = timerCommands.addTimerToDevice(createTeaTimer(['lamp', 'full']));

    // Can be awaited before `untilAnswered`, because timers fire by themselves in this group.
    await expect(start).rejects.toBe('No routine slots left');
    await home.untilAnswered();
    // The lamp had accepted the timer, so it needs a delete after the other one failed. Otherwise
    // it would run a timer that the user was told didn't start.
    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('if the answer of its lamp was lost', async () => {
    // The lamp still carries out commands, so the timer is stored although the app only sees a
    // timeout.
    lamp.loseAnswers();

    const start = timerCommands.addTimerToDevice(createTeaTimer(['lamp']));

    await expect(start).rejects.toBe('TIMEOUT');
    await home.untilAnswered();
    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('if two of its lamps fail, and the first error is reported', async () => {
    home.addDevice('full', { slotCount: 0 });
    lamp.loseAnswers();

    const start = timerCommands.addTimerToDevice(createTeaTimer(['full', 'lamp']));

    await expect(start).rejects.toBe('No routine slots left');
    await home.untilAnswered();
    expect(lamp.stored).toEqual({});
  });
});

describe('when the user stops a timer,', () => {
  // `savedDevices` lists the lamps that hold the timer, while `tasks` says where the next run
  // goes. Tests share this object, so they copy it instead of changing it.
  const runningTimer = createTeaTimer(['lamp'], { savedDevices: ['lamp'] });
  beforeEach(() => lamp.fillSlot(5, teaTimerCommands()));

  it('all its lamps delete it', async () => {
    const otherLamp = home.addDevice('other');
    otherLamp.fillSlot(5, teaTimerCommands());

    const timer = createTeaTimer(['lamp', 'other'], { savedDevices: ['lamp', 'other'] });
    void timerCommands.deleteTimerFromDevice(timer);
    await home.untilAnswered();

    expect(lamp.stored).toEqual({});
    expect(otherLamp.stored).toEqual({});
  });

  it('its lamp deletes it even if the user has chosen another lamp for the next time', async () => {
    const otherLamp = home.addDevice('other');

    const timer = { ...runningTimer, tasks: [lampTask(['other'])] };
    void timerCommands.deleteTimerFromDevice(timer);
    await home.untilAnswered();

    expect(lamp.stored).toEqual({});
    expect(otherLamp.received).toEqual([]);
  });

  it('there is no error if it has already ended on its lamp', async () => {
    lamp.clearSlot(5);
    const stop = timerCommands.deleteTimerFromDevice(runningTimer);
    // The expectation is attached before time passes, so that a rejection would never be without a
    // handler.
    await Promise.all([home.untilAnswered(), expect(stop).resolves.toBeUndefined()]);
  });

  it('there is an error if its lamp refuses to delete it', async () => {
    lamp.refuse('Busy', 'delete');
    const stop = timerCommands.deleteTimerFromDevice(runningTimer);
    await Promise.all([home.untilAnswered(), expect(stop).rejects.toBe('Busy')]);
  });

  describe('but its lamp is out of reach,', () => {
    beforeEach(async () => {
      home.setConnection('lamp', { status: 'unreachable' });
      await timerCommands.deleteTimerFromDevice(runningTimer);
      // The app now holds a stopped timer whose `savedDevices` still names the lamp, which shows
      // that a delete is outstanding.
      home.store.dispatch(timerActions.addTimer({ ...runningTimer, runningUntil: 0 }));
      expect(lamp.stored).toEqual({ 5: teaTimerCommands() });
    });

    it('the lamp deletes it as soon as it is back', async () => {
      home.setConnection('lamp');
      await home.untilUpdated();

      expect(lamp.stored).toEqual({});
      expect(home.store.getState().timers[5]?.savedDevices).toEqual([]);
    });

    it('the lamp keeps the next run if the user starts the timer again as soon as the lamp is back', async () => {
      home.setConnection('lamp');
      // The 200,000 ms become 200 seconds on the lamp, which tells this run from the old one. A
      // late delete for the old run would empty the same slot.
      void timerCommands.addTimerToDevice({ ...runningTimer, duration: 200_000 });
      await home.untilUpdated();

      expect(lamp.stored).toEqual({ 5: teaTimerCommands(200) });
    });
  });
});
