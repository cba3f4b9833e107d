import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;

beforeAll(async () => {
  home = await startTestHome();
  // With such rare checks of its links, the app only notices a silent device because of the cloud's reports.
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

describe('a lamp whose local link is frozen', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    lamp.change({ status: 'off' });
    await app.untilRoute(lamp, 'local');
    // The app only doubts a link that has been silent for a while.
    await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)?.client?.isSilent).toBe(true));
    lamp.journal.clear();
    lamp.atHome.faults.freeze();
    lamp.change({ status: 'on' }); // the cloud reports this, but the link doesn't
    await app.untilRoute(lamp, 'cloud');
  });
  afterEach(() => lamp.atHome.faults.thaw());

  it('follows commands through the cloud', async () => {
    await app.send(lamp, { status: 'off' });

    expect(lamp.state.status).toBe('off'); // the cloud only answers when the lamp has carried out the command
  });

  it('follows commands over the local link again once that works', async () => {
    lamp.atHome.faults.thaw();
    await app.untilRoute(lamp, 'local');

    await app.send(lamp, { status: 'off' });

    await vi.waitFor(() => expect(lamp.state.status).toBe('off'));
    expect(lamp.journal.list('request').at(-1)?.via).toBe('tcp');
  });

  it('is called at least 15 times, so that it connects to the app again', async () => {
    // A call is a broadcast of "PMR-SYN" and the lamp's id.
    const getCalls = () =>
      lamp.journal.list('PMR-SYN').filter(({ body }) => String(body).includes(lamp.deviceId));

    await vi.waitFor(() => expect(getCalls().length).toBeGreaterThanOrEqual(15));
  });
});

describe('a lamp whose own server is down', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await lamp.atHome.unplug();
  });
  afterEach(() => lamp.atHome.plugIn());

  it('gets the next command through the cloud', async () => {
    await app.send(lamp, { brightness: { percentage: 33 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 33 }));
    await app.untilRoute(lamp, 'cloud');
  });

  it('is found at home again once its server is back', async () => {
    await app.send(lamp, { status: 'on' });
    await app.untilRoute(lamp, 'cloud');

    await lamp.atHome.plugIn();
    await app.untilRoute(lamp, 'local');

    await app.send(lamp, { brightness: { percentage: 44 } });
    expect(lamp.state.brightness).toEqual({ percentage: 44 });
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
