import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';
import { storeSchedules } from './testing/storeSchedules';

/*
 * Lamps store routines and timers in numbered slots. The app removes deleted routines from lamps, but only the cloud
 * knows which routines other phones have deleted.
 */

const MINUTE = 60_000;

const TIMER = 5;
const ROUTINE = 210;
const DELETED_ROUTINE = 250; // the lamp still has it

/** How long the app waits before it removes deleted routines from lamps. In the real app, this is 15 seconds. */
const PAUSE_BEFORE_REMOVAL = 500;

let home: TestHome;
let lamp: SimulatedDevice;
let app: AppAtHome;

const openApp = () =>
  startAppAtHome(home, { folder: join(home.folder, 'phone'), times: { settling: PAUSE_BEFORE_REMOVAL } });

beforeAll(async () => {
  home = await startTestHome();
  lamp = home.device('Dining lamp');
  await logInOnce();
});
afterAll(() => home.close());

const getUsedSlots = () => lamp.slots.map(({ id }) => id);

describe('if the app is opened while the cloud is down,', () => {
  beforeEach(async () => {
    await storeSchedules(home, lamp, {
      timer: { slot: TIMER, switchesOnAfter: 5 * MINUTE },
      routine: { slot: ROUTINE },
      deletedRoutine: { slot: DELETED_ROUTINE },
    });
    home.cloud.faults.add({ what: 'GET /settings', status: 503 });
    app = await openApp();
    await app.untilRoute(lamp, 'local');
    app.checkRoutines(); // looks for deleted routines, as the app does some seconds after its start
  });
  afterEach(async () => {
    home.cloud.faults.clear();
    await app.close();
  });

  it('it removes nothing from a lamp', async () => {
    await sleep(4 * PAUSE_BEFORE_REMOVAL);

    expect(getUsedSlots()).toEqual([TIMER, ROUTINE, DELETED_ROUTINE]);
  });

  it('it removes only the deleted routine once the cloud is back', async () => {
    home.cloud.faults.clear();

    await vi.waitFor(() => expect(getUsedSlots()).toEqual([TIMER, ROUTINE]));
  });

  it('a timer still switches its lamp on after the cloud is back', async () => {
    home.cloud.faults.clear();
    await vi.waitFor(() => expect(getUsedSlots()).not.toContain(DELETED_ROUTINE));

    lamp.change({ status: 'off' });
    home.clock.advance(5 * MINUTE); // until the timer ends

    expect(lamp.state.status).toBe('on');
  });
});

/** Logs in, which needs the cloud. The phone stays logged in when the app is opened again. */
async function logInOnce(): Promise<void> {
  const firstRun = await openApp();
  await firstRun.close();
}
