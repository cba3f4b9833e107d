import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { GroupState } from '#/communication/cloud/api/cloudService';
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

describe('a group of three lamps, one of which is only reached through the cloud', () => {
  let lamps: SimulatedDevice[];

  beforeEach(async () => {
    lamps = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'].map(home.device);
    for (const lamp of lamps) await app.untilRoute(lamp, 'local');
    await cutOffAtHome(lamps[0]!);
  });
  afterEach(() => lamps[0]!.atHome.plugIn());

  it('is switched on by a single request to the cloud, so that all lamps react together', async () => {
    await switchOnGroup('Evening light');

    await vi.waitFor(() => expect(lamps.map(({ state }) => state.status)).toEqual(['on', 'on', 'on']));
    const requests = home.cloud.journal.list('POST /device/group/state');
    expect(requests).toHaveLength(1);
    expect(requests[0]!.body).toHaveLength(3);
    for (const { journal } of lamps) {
      const switches = journal.list('request').filter(({ body }) => 'status' in (body as object));
      expect(switches).toEqual([expect.objectContaining({ via: 'cloud' })]);
    }
  });
});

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
    if (!isAtHome) await cutOffAtHome(vacuum);
    vacuum.change({ workingstatus: VacuumCleanerWorkingStatus.SLEEP });
    home.cloud.faults.add({ what: 'publishState', echo: cloudEchoes });
  });
  afterEach(async () => {
    home.cloud.faults.clear();
    await vacuum.atHome.plugIn();
  });

  const pressForward = () => setValue(vacuum, 'direction', VacuumCleanerDirectionInfo.FORWARD);
  const releaseButton = () => setValue(vacuum, 'cleaning', 'off');
  const untilStatus = (status: number) => vi.waitFor(() => expect(vacuum.state.workingstatus).toBe(status));
  /** Makes the vacuum handle its next command differently. */
  const addFault = (fault: { delay: number } | { status: number }) =>
    (isAtHome ? vacuum.atHome : vacuum).faults.add({ what: 'request', times: 1, ...fault });

  it('stops when the button is released, even if it is slow to start', async () => {
    addFault({ delay: 300 });
    await pressForward();
    await releaseButton();

    await untilStatus(VacuumCleanerWorkingStatus.STANDBY);
  });

  it('stops when the button is released, even if it refuses the first command to stop', async () => {
    await pressForward();
    await untilStatus(VacuumCleanerWorkingStatus.CLEANING);

    addFault({ status: 500 });
    await releaseButton();

    await untilStatus(VacuumCleanerWorkingStatus.STANDBY);
  });
});

/** Ends the device's links at home, and waits until the app uses the cloud instead. */
async function cutOffAtHome(device: SimulatedDevice): Promise<void> {
  const { fetchState } = await import('#/control/deviceOperations');
  await device.atHome.unplug();
  fetchState(device.deviceId); // the app notices a missing device when it sends something
  await app.untilRoute(device, 'cloud');
}

/** Sends a value without waiting for the answer, as the app's controls do. */
async function setValue({ deviceId }: SimulatedDevice, key: string, value: unknown): Promise<void> {
  const control = await import('#/control/deviceOperations');
  void control.setValue(deviceId, key, value);
}

/** Switches on a group of lamps, as its tile does. */
async function switchOnGroup(groupName: string): Promise<void> {
  const { deviceOperations } = await import('#/control/deviceOperations');
  const { writeToGroup } = await import('#/control/groups/writeToGroup');
  const { devices } = home.household.deviceGroups.find(({ name }) => name === groupName)!;
  const { accountToken } = app.store.getState().account;
  const routes = {
    ...deviceOperations,
    setDeviceGroupState: (states: GroupState[]) => app.cloudService.setDeviceGroupState(accountToken, states),
    publishState: () => {},
  };
  writeToGroup({ targets: devices, messageKey: 'status', value: 'on', routes });
}
