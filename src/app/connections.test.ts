import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home, { times: { linkCheck: 600_000 } }); // so long that no regular check of links runs
});
afterAll(async () => {
  await app.close();
  await home.close();
});

it('the app reaches every device at home, and knows its state', async () => {
  for (const device of home.devices) {
    await untilReached(device, 'at home');
    await vi.waitFor(() =>
      expect(app.stateOf(device.deviceId)).toMatchObject({
        type: 'status',
        fwversion: device.state.fwversion,
      }),
    );
  }
});

describe('if the app no longer reaches a lamp over the home network,', () => {
  afterEach(() => reconnectAtHome(home.device('Dining lamp')));

  it('the lamp gets the next command through the cloud', async () => {
    const lamp = home.device('Dining lamp');
    await untilReached(lamp, 'at home');
    await disconnectAtHome(lamp);

    await app.send(lamp, { brightness: { percentage: 33 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 33 }));
    await untilReached(lamp, 'through the cloud');
  });

  it('the lamp gets commands over the home network again as soon as possible', async () => {
    const lamp = home.device('Dining lamp');
    await untilReached(lamp, 'at home');
    await disconnectAtHome(lamp);
    await app.send(lamp, { status: 'on' }); // With this command, the app notices the problem.
    await untilReached(lamp, 'through the cloud');

    await reconnectAtHome(lamp);
    await untilReached(lamp, 'at home');
    await app.send(lamp, { brightness: { percentage: 44 } });

    expect(lamp.state.brightness).toEqual({ percentage: 44 });
  });
});

describe('if a lamp changes while the cloud is down,', () => {
  afterEach(async () => {
    await home.cloud.plugIn();
    await reconnectAtHome(home.device('Sofa lamp'));
  });

  it('the app shows the change at once if it reaches the lamp at home', async () => {
    const lamp = home.device('Sofa lamp');
    await untilReached(lamp, 'at home');
    await takeCloudDown();

    lamp.change({ brightness: { percentage: 71 } });

    await vi.waitFor(() => expect(brightnessInApp(lamp)).toEqual({ percentage: 71 }));
  });

  it('the app shows the change later if it reaches the lamp only through the cloud', async () => {
    const lamp = home.device('Sofa lamp');
    await untilReached(lamp, 'at home');
    await disconnectAtHome(lamp);
    await app.send(lamp, { status: 'on' }); // With this command, the app notices the problem.
    await untilReached(lamp, 'through the cloud');
    await takeCloudDown();

    lamp.change({ brightness: { percentage: 72 } });
    expect(brightnessInApp(lamp)).not.toEqual({ percentage: 72 });
    await home.cloud.plugIn();

    await vi.waitFor(() => expect(brightnessInApp(lamp)).toEqual({ percentage: 72 }));
  });
});

const untilReached = (device: SimulatedDevice, route: 'at home' | 'through the cloud') =>
  app.untilRoute(device, route === 'at home' ? 'local' : 'cloud');

/** Ends a lamp's connections in the home network. The cloud still reaches the lamp. */
const disconnectAtHome = (lamp: SimulatedDevice) => lamp.atHome.unplug();
const reconnectAtHome = (lamp: SimulatedDevice) => lamp.atHome.plugIn();

async function takeCloudDown(): Promise<void> {
  await vi.waitFor(() => expect(app.socket.connected).toBe(true));
  await home.cloud.unplug();
  await vi.waitFor(() => expect(app.socket.connected).toBe(false));
}

const brightnessInApp = ({ deviceId }: SimulatedDevice) => app.stateOf(deviceId)?.brightness;
