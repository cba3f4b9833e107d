import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

// The app reaches devices over the home network if possible, and otherwise through the cloud.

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
    await app.untilRoute(device, 'local');
    await vi.waitFor(() =>
      expect(app.stateOf(device.deviceId)).toMatchObject({
        type: 'status',
        fwversion: device.state.fwversion,
      }),
    );
  }
});

describe('a newer lamp whose server at home is down', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await lamp.atHome.unplug(); // the cloud still reaches the lamp
  });
  afterEach(() => lamp.atHome.plugIn());

  it('gets the next command through the cloud', async () => {
    await app.send(lamp, { brightness: { percentage: 33 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 33 }));
    await app.untilRoute(lamp, 'cloud');
  });

  it('gets commands at home again once its server is back', async () => {
    await app.send(lamp, { status: 'on' });
    await app.untilRoute(lamp, 'cloud');

    await lamp.atHome.plugIn();
    await app.untilRoute(lamp, 'local');
    await app.send(lamp, { brightness: { percentage: 44 } });

    expect(lamp.state.brightness).toEqual({ percentage: 44 });
  });
});

describe('the app shows what has changed while the cloud was down,', () => {
  let lamp: SimulatedDevice;
  const shownBrightness = () => app.stateOf(lamp.deviceId)?.brightness;

  beforeEach(async () => {
    lamp = home.device('Sofa lamp');
    await app.untilRoute(lamp, 'local');
    await vi.waitFor(() => expect(app.socket.connected).toBe(true));
  });
  afterEach(async () => {
    await home.cloud.plugIn();
    await lamp.atHome.plugIn();
  });

  it('before the cloud’s return if it reaches the lamp at home', async () => {
    await takeCloudDown();

    lamp.change({ brightness: { percentage: 71 } });

    await vi.waitFor(() => expect(shownBrightness()).toEqual({ percentage: 71 }));
  });

  it('after the cloud’s return if it reaches the lamp only through the cloud', async () => {
    await app.cutOffAtHome(lamp);
    await takeCloudDown();
    lamp.change({ brightness: { percentage: 72 } });
    expect(shownBrightness()).not.toEqual({ percentage: 72 });

    await home.cloud.plugIn();

    await vi.waitFor(() => expect(shownBrightness()).toEqual({ percentage: 72 }));
  });
});

async function takeCloudDown(): Promise<void> {
  await home.cloud.unplug();
  await vi.waitFor(() => expect(app.socket.connected).toBe(false));
}
