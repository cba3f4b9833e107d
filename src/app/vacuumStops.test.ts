import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { cloud, home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

// The user drives a vacuum with the app, and then stops it. The app repeats the command to stop until the vacuum obeys.

/** What the values of `workingstatus` mean, which the vacuum reports. */
const WORKING_STATUS: Record<string, string> = { 1: 'asleep', 2: 'standby', 3: 'cleaning' };

const FORWARD = 1;

let app: Phone;
let vacuum: SimulatedDevice;
/**
 * What the vacuum has reported since the beginning of the test. On a slow machine, it may first obey a command that the app
 * has repeated in the previous test.
 */
const reports: (string | undefined)[] = [];

beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices();
  vacuum = home.device('Robot vacuum');
  cloud.devices.on('state', ({ deviceId }, { workingstatus }) => {
    if (deviceId === vacuum.deviceId && workingstatus !== undefined)
      reports.push(WORKING_STATUS[`${workingstatus}`]);
  });
});

const drive = () => void app.deviceOperations.setValue(vacuum.deviceId, 'direction', FORWARD);
const stop = () => void app.deviceOperations.setValue(vacuum.deviceId, 'cleaning', 'off');

describe.each([
  ['at home', { route: 'local', hasEcho: false }],
  ['through the cloud', { route: 'cloud', hasEcho: false }],
  // An echo of the app's own command looks like a command of another phone, which would replace it.
  ['at home while the cloud echoes all commands', { route: 'local', hasEcho: true }],
  ['through a cloud that echoes all commands', { route: 'cloud', hasEcho: true }],
])('a vacuum that is steered %s stops', (_, { route, hasEcho }) => {
  beforeEach(async () => {
    cloud.faults.clear();
    vacuum.faults.clear();
    await vacuum.atHome.plugIn();
    await app.untilRoute(vacuum, 'local');
    if (route === 'cloud') await app.cutOffAtHome(vacuum);
    if (hasEcho) cloud.faults.add({ what: 'publishState', echo: true });
    vacuum.change({ workingstatus: 1 }); // asleep
    vacuum.journal.clear();
    reports.length = 0;
  });

  it('even if the command to drive arrives last', async () => {
    vacuum.faults.add({ what: 'request', times: 1, delay: 300 });

    drive();
    stop();

    await vi.waitFor(() => expect(reports.slice(-2)).toEqual(['cleaning', 'standby']));
  });

  it('even if it refuses the first command to stop', async () => {
    drive();
    await vi.waitFor(() => expect(reports.at(-1)).toBe('cleaning'));

    vacuum.faults.add({ what: 'request', status: 500 });
    stop();
    await vacuum.journal.waitFor(({ what, body }) => what === 'request' && 'cleaning' in (body as object));
    vacuum.faults.clear();

    await vi.waitFor(() => expect(reports.slice(-2)).toEqual(['cleaning', 'standby']));
  });
});
