import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { VacuumCleanerDirectionInfo, VacuumCleanerWorkingStatus } from '#/devices/vacuum';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home);
});
afterAll(async () => {
  await app.close();
  await home.close();
});

it('the lamps of a group react together, because one request to the cloud switches them all', async () => {
  const lamps = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'].map(home.device); // the group "Evening light"
  for (const lamp of lamps) await app.untilRoute(lamp, 'local');
  await app.cutOffAtHome(lamps[0]!); // so direct requests would switch the others before it
  onTestFinished(() => lamps[0]!.atHome.plugIn());

  app.setGroupValue('Evening light', 'status', 'on');

  await vi.waitFor(() => expect(lamps.map(({ state }) => state.status)).toEqual(['on', 'on', 'on']));
  const requests = home.cloud.journal.list('POST /device/group/state');
  expect(requests).toHaveLength(1);
  expect(requests[0]!.body).toHaveLength(lamps.length);
  // Each lamp was switched once, and none directly.
  for (const { journal } of lamps) {
    const switches = journal.list('request').filter(({ body }) => 'status' in (body as object));
    expect(switches).toEqual([expect.objectContaining({ via: 'cloud' })]);
  }
});

// The app reports each change to the other phones. Some clouds also send the report back to the app (`cloudEchoes`).
describe.each([
  ['at home', { isAtHome: true, cloudEchoes: false }],
  ['at home, while the cloud returns all changes to the app', { isAtHome: true, cloudEchoes: true }],
  ['through the cloud', { isAtHome: false, cloudEchoes: false }],
  ['through the cloud, which returns all changes to the app', { isAtHome: false, cloudEchoes: true }],
])('a vacuum that is steered %s', (_, { isAtHome, cloudEchoes }) => {
  let vacuum: SimulatedDevice;

  beforeEach(async () => {
    vacuum = home.device('Robot vacuum');
    await app.untilRoute(vacuum, 'local');
    if (!isAtHome) await app.cutOffAtHome(vacuum);
    vacuum.change({ workingstatus: VacuumCleanerWorkingStatus.SLEEP }); // differs from the status after a stop
    if (cloudEchoes) home.cloud.faults.add({ what: 'publishState', echo: true });
  });
  afterEach(async () => {
    home.cloud.faults.clear();
    await vacuum.atHome.plugIn();
  });

  const pressForward = () => app.setValue(vacuum, 'direction', VacuumCleanerDirectionInfo.FORWARD);
  const releaseButton = () => app.setValue(vacuum, 'cleaning', 'off'); // stops the vacuum
  const untilStatus = (status: number) => vi.waitFor(() => expect(vacuum.state.workingstatus).toBe(status));
  const untilDriving = () => untilStatus(VacuumCleanerWorkingStatus.CLEANING);
  const untilStopped = () => untilStatus(VacuumCleanerWorkingStatus.STANDBY);

  it('stops when the button is released, even if it is slow to start', async () => {
    vacuum.faults.add({ what: 'request', times: 1, delay: 300 }); // affects only the first command

    pressForward();
    releaseButton();

    await sleep(600); // by then, the delayed start has arrived after the stop, and must have been stopped too
    await untilStopped();
  });

  it('stops when the button is released, even if it refuses the first command to stop', async () => {
    pressForward();
    await untilDriving();
    vacuum.faults.add({ what: 'request', times: 1, status: 500 });

    releaseButton();

    await untilStopped();
  });
});
