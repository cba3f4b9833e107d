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

// If the app switched each lamp separately, the lamp that is only reached through the cloud would react later.
it('one request to the cloud switches a whole group if a lamp is out of reach at home', async () => {
  const lamps = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'].map(home.device); // the group "Evening light"
  for (const lamp of lamps) await app.untilRoute(lamp, 'local');
  await app.cutOffAtHome(lamps[0]!);
  onTestFinished(() => lamps[0]!.atHome.plugIn());

  app.setGroupValue('Evening light', 'status', 'on');

  await vi.waitFor(() => expect(lamps.map(({ state }) => state.status)).toEqual(['on', 'on', 'on']));
  const requests = home.cloud.journal.list('POST /device/group/state');
  expect(requests).toHaveLength(1);
  expect(requests[0]!.body).toHaveLength(lamps.length);
  for (const lamp of lamps)
    expect(switchCommandsTo(lamp), lamp.name).toEqual([expect.objectContaining({ via: 'cloud' })]);
});

// The app repeats a command to stop until the vacuum confirms it. The app also reports its commands to other phones. If the
// cloud returns such a report to the app (`cloudEchoes`), the app must not take it for the vacuum's confirmation.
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
    vacuum.change({ workingstatus: VacuumCleanerWorkingStatus.SLEEP }); // neither driving nor stopped yet
    if (cloudEchoes) home.cloud.faults.add({ what: 'publishState', echo: true }); // the app's reports
  });
  afterEach(async () => {
    home.cloud.faults.clear();
    await vacuum.atHome.plugIn();
  });

  it('stops even if the command to start arrives after the command to stop', async () => {
    const DELAY = 300;
    vacuum.faults.add({ what: 'request', times: 1, delay: DELAY }); // delays only the first command, to start

    pressForward();
    releaseButton();
    await sleep(2 * DELAY); // by now, the command to start has arrived as well

    await untilStopped();
  });

  it('stops even if it refuses the first command to stop', async () => {
    pressForward();
    await untilDriving();
    vacuum.faults.add({ what: 'request', times: 1, status: 500 });

    releaseButton();

    await untilStopped();
  });

  const pressForward = () => app.setValue(vacuum, 'direction', VacuumCleanerDirectionInfo.FORWARD);
  const releaseButton = () => app.setValue(vacuum, 'cleaning', 'off'); // stops the vacuum
  const untilStatus = (status: number) => vi.waitFor(() => expect(vacuum.state.workingstatus).toBe(status));
  const untilDriving = () => untilStatus(VacuumCleanerWorkingStatus.CLEANING);
  const untilStopped = () => untilStatus(VacuumCleanerWorkingStatus.STANDBY);
});

const switchCommandsTo = ({ journal }: SimulatedDevice) =>
  journal.list('request').filter(({ body }) => 'status' in (body as object));
