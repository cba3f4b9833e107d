import { afterEach, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { GroupState } from '#/communication/cloud/api/cloudService';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  cloud,
  home,
  noLinkChecks,
  type Phone,
  startHome,
  startPhoneWithDevices,
} from './testing/phonesAtHome';

let app: Phone;

beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices(noLinkChecks);
});

it('the app reaches every device at home, and knows its state', async () => {
  for (const device of home.devices) {
    await app.untilRoute(device, 'local');
    await vi.waitFor(() =>
      expect(app.stateOf(device.deviceId)).toMatchObject({
        type: 'status',
        fwversion: device.state.fwversion,
      }),
    );
  }
});

describe('if the app no longer reaches a lamp over the home network,', () => {
  afterEach(() => home.device('Dining lamp').atHome.plugIn());

  it('the lamp gets the next command through the cloud', async () => {
    const lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await lamp.atHome.unplug();

    await app.send(lamp, { brightness: { percentage: 33 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 33 }));
    await app.untilRoute(lamp, 'cloud');
  });

  it('the lamp gets commands over the home network again as soon as possible', async () => {
    const lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await app.cutOffAtHome(lamp);

    await lamp.atHome.plugIn();
    await app.untilRoute(lamp, 'local');
    await app.send(lamp, { brightness: { percentage: 44 } });

    expect(lamp.state.brightness).toEqual({ percentage: 44 });
  });
});

describe('if a lamp changes while the cloud is down,', () => {
  afterEach(async () => {
    await cloud.plugIn();
    await home.device('Sofa lamp').atHome.plugIn();
  });

  it('the app shows the change at once if it reaches the lamp at home', async () => {
    const lamp = home.device('Sofa lamp');
    await app.untilRoute(lamp, 'local');
    await takeCloudDown();

    lamp.change({ brightness: { percentage: 71 } });

    await vi.waitFor(() => expect(brightnessInApp(lamp)).toEqual({ percentage: 71 }));
  });

  it('the app shows the change later if it reaches the lamp only through the cloud', async () => {
    const lamp = home.device('Sofa lamp');
    await app.untilRoute(lamp, 'local');
    await app.cutOffAtHome(lamp);
    await takeCloudDown();

    lamp.change({ brightness: { percentage: 72 } });
    expect(brightnessInApp(lamp)).not.toEqual({ percentage: 72 });
    await cloud.plugIn();

    await vi.waitFor(() => expect(brightnessInApp(lamp)).toEqual({ percentage: 72 }));
  });

  async function takeCloudDown(): Promise<void> {
    await vi.waitFor(() => expect(app.socket.connected).toBe(true));
    await cloud.unplug();
    await vi.waitFor(() => expect(app.socket.connected).toBe(false));
  }

  const brightnessInApp = ({ deviceId }: SimulatedDevice) => app.stateOf(deviceId)?.brightness;
});

// If the app switched each lamp separately, the lamp that is only reached through the cloud would react later.
it('one request to the cloud switches a whole group if a lamp is out of reach at home', async () => {
  const lamps = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'].map(home.device); // the group "Evening light"
  for (const lamp of lamps) {
    await app.untilRoute(lamp, 'local');
    lamp.change({ status: 'off' });
  }
  await app.cutOffAtHome(lamps[0]!);
  onTestFinished(() => lamps[0]!.atHome.plugIn());
  for (const { journal } of [cloud, ...lamps]) journal.clear();

  await switchOnGroup('Evening light');

  await vi.waitFor(() => expect(lamps.map(({ state }) => state.status)).toEqual(['on', 'on', 'on']));
  const requests = cloud.journal.list('POST /device/group/state');
  expect(requests).toHaveLength(1);
  expect(requests[0]!.body).toHaveLength(lamps.length);
  for (const { name, journal } of lamps) {
    const switching = journal.list('request').filter(({ body }) => 'status' in (body as object));
    expect(switching, name).toEqual([expect.objectContaining({ via: 'cloud' })]);
  }
});

/** Does what the switch of a group does. */
async function switchOnGroup(groupName: string): Promise<void> {
  const { writeToGroup } = await app.load(() => import('#/control/groups/writeToGroup'));
  const { account, deviceGroups } = app.getState();
  const group = deviceGroups.list.find(({ name }) => name === groupName)!;
  const routes = {
    ...app.deviceOperations,
    setDeviceGroupState: (states: GroupState[]) =>
      app.cloudService.setDeviceGroupState(account.accountToken, states),
    publishState: () => {},
  };
  writeToGroup({ targets: group.devices, messageKey: 'status', value: 'on', routes });
}
