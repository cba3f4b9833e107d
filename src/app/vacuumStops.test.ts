import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { VacuumCleanerDirectionInfo, VacuumCleanerWorkingStatus } from '#/devices/vacuum';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

// The user drives a vacuum, and then stops it. Commands can arrive late, or be refused by the vacuum.

let home: TestHome;
let app: AppAtHome;
let vacuum: SimulatedDevice;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home);
  vacuum = home.device('Robot vacuum');
});
afterAll(async () => {
  await app.close();
  await home.close();
});

describe.each([
  ['at home', 'local'],
  ['through the cloud', 'cloud'],
])('a vacuum that is steered %s', (_, route) => {
  beforeEach(async () => {
    await app.untilRoute(vacuum, 'local');
    if (route === 'cloud') await app.cutOffAtHome(vacuum);
    vacuum.change({ workingstatus: VacuumCleanerWorkingStatus.SLEEP }); // neither driving nor stopped yet
  });
  afterEach(async () => {
    home.cloud.faults.clear();
    await vacuum.atHome.plugIn();
  });

  it('stops even if the command to start arrives last', async () => {
    await sendStartThatArrivesAfterStop();

    await untilStopped();
  });

  it('stops even if it refuses the first command to stop', async () => {
    await startDriving();
    await sendStopThatIsRefused();

    await untilStopped();
  });

  it('stops even if the cloud sends the late command to start back to the app', async () => {
    letCloudSendCommandsBack();
    await sendStartThatArrivesAfterStop();

    await untilStopped();
  });

  // The app could mistake its own command for a confirmation by the vacuum, and not repeat it.
  it('stops even if the cloud sends the refused command back to the app', async () => {
    letCloudSendCommandsBack();
    await startDriving();
    await sendStopThatIsRefused();

    await untilStopped();
  });
});

const sendStart = () => app.setValue(vacuum, 'direction', VacuumCleanerDirectionInfo.FORWARD);
const sendStop = () => app.setValue(vacuum, 'cleaning', 'off');

const untilStatus = (status: number) => vi.waitFor(() => expect(vacuum.state.workingstatus).toBe(status));
const untilStopped = () => untilStatus(VacuumCleanerWorkingStatus.STANDBY);

async function startDriving(): Promise<void> {
  sendStart();
  await untilStatus(VacuumCleanerWorkingStatus.CLEANING);
}

async function sendStartThatArrivesAfterStop(): Promise<void> {
  vacuum.faults.add({ what: 'request', times: 1, delay: 300 });
  sendStart();
  sendStop();
  await sleep(600); // by now, both commands have arrived
}

async function sendStopThatIsRefused(): Promise<void> {
  vacuum.journal.clear();
  vacuum.faults.add({ what: 'request', status: 500 });
  sendStop();
  const getStops = () => vacuum.journal.list('request').filter(({ body }) => 'cleaning' in (body as object));
  await vi.waitFor(() => expect(getStops()).not.toEqual([]));
  vacuum.faults.clear();
}

function letCloudSendCommandsBack(): void {
  home.cloud.faults.add({ what: 'publishState', echo: true });
}
