import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

/*
 * At home, lamps of the first generation open a link to the app, and newer lamps have a server for the app's requests. If
 * that doesn't work, the app reaches the lamps through the cloud.
 */

let home: TestHome;
let app: AppAtHome;

beforeAll(async () => {
  home = await startTestHome();
  // The app's regular checks of its links are so rare that none runs here.
  app = await startAppAtHome(home, { times: { linkCheck: 600_000 } });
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

describe('a first-generation lamp whose link to the app is frozen', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    lamp.change({ status: 'off' });
    await app.untilRoute(lamp, 'local');
    await untilLinkIsSilent(lamp); // the app trusts a link that has sent something within the last second
    lamp.journal.clear();
    lamp.atHome.faults.freeze();

    lamp.change({ status: 'on' }); // only the cloud reports this change, so the app checks the link
    await app.untilRoute(lamp, 'cloud'); // the frozen link doesn't answer the check
  });
  afterEach(() => lamp.atHome.faults.thaw());

  it('follows commands through the cloud', async () => {
    await app.send(lamp, { status: 'off' });

    expect(lamp.state.status).toBe('off'); // the cloud only answers when the lamp has carried out the command
  });

  it('follows commands over the link again once the link works', async () => {
    lamp.atHome.faults.thaw();
    await app.untilRoute(lamp, 'local');

    await app.send(lamp, { status: 'off' });

    await vi.waitFor(() => expect(lamp.state.status).toBe('off')); // the app doesn't wait for answers on this link
    expect(lamp.journal.list('request').at(-1)?.via).toBe('tcp');
  });

  it('is called by at least 15 broadcasts, so that it reconnects', async () => {
    const BROADCAST = 'PMR-SYN'; // contains the ids of the lamps that are called
    const getBroadcasts = () =>
      lamp.journal.list(BROADCAST).filter(({ body }) => String(body).includes(lamp.deviceId));

    await vi.waitFor(() => expect(getBroadcasts().length).toBeGreaterThanOrEqual(15));
  });
});

describe('a newer lamp whose server is down', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await stopServer();
  });
  afterEach(() => startServer());

  const stopServer = () => lamp.atHome.unplug(); // the cloud still reaches the lamp
  const startServer = () => lamp.atHome.plugIn();

  it('gets the next command through the cloud', async () => {
    await app.send(lamp, { brightness: { percentage: 33 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 33 }));
    await app.untilRoute(lamp, 'cloud');
  });

  it('is found at home again once its server is back', async () => {
    await app.send(lamp, { status: 'on' });
    await app.untilRoute(lamp, 'cloud');

    await startServer();
    await app.untilRoute(lamp, 'local');

    await app.send(lamp, { brightness: { percentage: 44 } });
    expect(lamp.state.brightness).toEqual({ percentage: 44 }); // the server answers after it has changed the lamp
  });
});

it('the app shows what was changed at home while the cloud was down', async () => {
  const lamp = home.device('Sofa lamp');
  await app.untilRoute(lamp, 'local');
  await vi.waitFor(() => expect(app.socket.connected).toBe(true));
  await home.cloud.unplug();
  await vi.waitFor(() => expect(app.socket.connected).toBe(false));
  lamp.change({ brightness: { percentage: 71 } });

  await home.cloud.plugIn();

  await vi.waitFor(() =>
    expect(app.stateOf(lamp.deviceId)).toMatchObject({ brightness: { percentage: 71 } }),
  );
});

const untilLinkIsSilent = ({ deviceId }: SimulatedDevice) =>
  vi.waitFor(() => expect(app.connectionOf(deviceId)?.client?.isSilent).toBe(true));
