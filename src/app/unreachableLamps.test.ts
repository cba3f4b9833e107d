import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { tea, wakeup } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';
import { storeSchedules } from './testing/storeSchedules';

/*
 * Lamps store routines and timers in numbered slots, and run them themselves. If a lamp or the cloud can't be reached,
 * the app has to update the slots later.
 */

let home: TestHome;
let app: AppAtHome;

const openApp = async () => {
  app = await startAppAtHome(home, { folder: join(home.folder, 'phone'), times: { settling: 500 } });
};

beforeAll(async () => {
  home = await startTestHome();
  await openApp();
});
afterEach(() => home.cloud.faults.clear());
afterAll(async () => {
  await app.close();
  await home.close();
});

const getUsedSlots = (lamp: SimulatedDevice) => lamp.slots.map(({ id }) => id);

it('a lamp gets a routine that was created while lamp and cloud were down', async () => {
  const lamp = home.device('Bedside lamp');
  await app.untilRoute(lamp, 'local');
  home.cloud.faults.add({ what: '* /settings', status: 503 });
  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');

  const routine = wakeup([lamp.deviceId], { id: 201, dayOfWeek: [1, 2, 3, 4, 5], hour: 6, minute: 30 });
  app.store.dispatch(app.routineActions.addRoutine(routine));
  const usersEffects: Effect[] = []; // the routine plays none
  app.routineCommands.addRoutineToAllDevices(routine, usersEffects); // can't be delivered yet
  await lamp.plugIn();

  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF;
  await vi.waitFor(() => expect(lamp.slots).toMatchObject([{ id: 201, commands }]));
});

it('a timer that is deleted while its lamp is unplugged is removed when the lamp is back', async () => {
  const lamp = home.device('Dining lamp');
  const TIMER = 6;
  await app.untilRoute(lamp, 'local');
  app.store.dispatch(app.timerActions.addTimer(tea([lamp.deviceId], { id: TIMER })));
  const getTimer = () => app.store.getState().timers[TIMER]!;
  await app.startTimer(getTimer());
  expect(getUsedSlots(lamp)).toContain(TIMER);

  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');
  await app.stopTimer(getTimer());
  app.store.dispatch(app.timerActions.deleteTimer(TIMER));
  await app.close();
  await openApp(); // even a restart doesn't make the app forget this
  await lamp.plugIn();

  await vi.waitFor(() => expect(getUsedSlots(lamp)).not.toContain(TIMER));
});

describe('an app that starts while the cloud is down', () => {
  const TIMER = 5;
  const ROUTINE = 210;
  const DELETED_ROUTINE = 250;
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await app.close();
    // This replaces all schedules of the lamp. The timer switches it on in five minutes. The deleted routine is still on
    // the lamp, but no longer in the cloud.
    await storeSchedules(home, lamp, { timer: TIMER, routine: ROUTINE, deletedRoutine: DELETED_ROUTINE });

    home.cloud.faults.add({ what: 'GET /settings', status: 503 });
    await openApp();
    await app.untilRoute(lamp, 'local');
    app.checkRoutines(); // the app does this some seconds after its start
  });

  it('removes no schedules from a lamp, because other phones may have stored them', async () => {
    await new Promise((resolve) => setTimeout(resolve, 2000)); // by now, the app would have removed something

    expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE, DELETED_ROUTINE]);
  });

  it('removes only the deleted routine from a lamp when the cloud is back', async () => {
    home.cloud.faults.clear();

    await vi.waitFor(() => expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE]));

    // The timer still works.
    lamp.change({ status: 'off' });
    home.clock.advance(5 * 60_000);
    expect(lamp.state.status).toBe('on');
  });
});
