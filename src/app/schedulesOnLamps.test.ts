import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  createTeaTimer,
  createWakeupRoutine,
  lampTask,
  teaTimerCommands,
  wakeupRoutineCommands,
} from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { cloud, home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

/*
 * Lamps store routines and timers in numbered slots, and run them without the app. If the lamp or the cloud was out of
 * reach, the app has to bring the slots up to date later.
 */

const WAKEUP_SLOT = 201;
const TEA_SLOT = 5;

const MINUTE = 60_000;

let app: Phone;
let lamp: SimulatedDevice;

beforeEach(startHome);
beforeEach(async () => {
  lamp = home.device('Bedside lamp');
  app = await startPhoneWithDevices({ settling: 0 }); // It corrects all slots at once, and not after 15 seconds.
  await app.untilRoute(lamp, 'local');
});

const getSlots = () => lamp.slots.map(({ id, commands }) => ({ id, commands }));

it('a lamp that was unplugged gets a new routine even if the cloud fails', async () => {
  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');
  cloud.faults.add({ what: '* /settings', status: 503 }); // so the app can't check whether the routine has changed
  app.addRoutine('Wakeup', { id: WAKEUP_SLOT, tasks: [lampTask([lamp.deviceId])] });

  await lamp.plugIn();

  await vi.waitFor(() =>
    expect(getSlots()).toEqual([{ id: WAKEUP_SLOT, commands: wakeupRoutineCommands() }]),
  );
});

it('a timer that was deleted while its lamp was unplugged is removed from the lamp after an app restart', async () => {
  app.addTimer('Tea', { id: TEA_SLOT, tasks: [lampTask([lamp.deviceId])] });
  await app.startTimer('Tea', 5 * MINUTE);
  expect(getSlots()).toEqual([{ id: TEA_SLOT, commands: teaTimerCommands() }]);

  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');
  await app.stopTimer('Tea');
  app.removeTimer('Tea');
  await app.closeApp();
  await app.reopenApp();
  await lamp.plugIn();

  await vi.waitFor(() => expect(getSlots()).toEqual([]));
});

// Only the cloud knows which routines were deleted.
describe('if another phone has deleted a routine, but not from its lamp, and the cloud is down when the app starts,', () => {
  const tea = { id: TEA_SLOT, commands: teaTimerCommands(300) };
  const wakeup = { id: WAKEUP_SLOT, commands: wakeupRoutineCommands() };
  const deleted = { id: 250, commands: wakeupRoutineCommands() };

  beforeEach(async () => {
    await app.closeApp();
    for (const slot of [tea, wakeup, deleted])
      await lamp.receive({ type: 'routine', action: 'put', ...slot }, 'cloud');
    const ids = [lamp.deviceId];
    const running = { runningUntil: Date.now() + 5 * MINUTE, savedDevices: ids };
    Object.assign(cloud.storedAccount.settings, {
      timers: [createTeaTimer(ids, { id: TEA_SLOT, duration: 5 * MINUTE, ...running })],
      routines: [createWakeupRoutine(ids, { id: WAKEUP_SLOT })],
    });
    cloud.faults.add({ what: 'GET /settings', status: 503 });
    await app.reopenApp();
    await app.untilRoute(lamp, 'local');
    await checkRoutines();
  });

  /** Makes the app look for deleted routines now. Otherwise, it would do so some seconds after its start. */
  async function checkRoutines(): Promise<void> {
    const { checkRoutines } = await app.load(() => import('#/control/routines/checkRoutines'));
    const { accountToken } = app.getState().account;
    void checkRoutines(
      (commands) => app.cloudService.sendBatchCommand(accountToken, commands),
      new AbortController().signal,
    );
  }

  it('the app removes nothing from the lamp', async () => {
    await sleep(1_000); // by now, the app would have removed something

    expect(getSlots()).toEqual([tea, wakeup, deleted]);
  });

  it('the app removes only this routine once the cloud is back', async () => {
    cloud.faults.clear();

    await vi.waitFor(() => expect(getSlots()).toEqual([tea, wakeup]));
  });
});
