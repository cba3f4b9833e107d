import { beforeEach, expect, it, vi } from 'vitest';
import { lampTask, teaTimerCommands, wakeupRoutineCommands } from '#/control/testing/schedules';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { cloud, home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';
import { MINUTE } from './testing/virtualHome/virtualTime';

/*
 * Lamps store routines and timers in numbered slots, and run them without the app. If the lamp or the cloud was out of
 * reach, the app has to bring the slots up to date later.
 */

const WAKEUP_SLOT = 201;
const TEA_SLOT = 5;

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
