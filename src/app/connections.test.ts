import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

let home: TestHome;
let app: TestApp;

beforeAll(async () => {
  home = await startTestHome();
  app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl });
  // Shortens the pauses between searches, but not their number. The app doesn't check its links in this test, so only
  // the cloud can detect silent devices.
  const shortTimeouts = { returnCheck: 1500, call: 300, callAfterReturn: 300 };
  Object.assign(app.connectionTimeouts, { ...shortTimeouts, linkCheck: 600_000 });
  await app.logIn(home.cloud.demoAccount);
  app.connectDevices();
});
afterAll(async () => {
  await app.close();
  await home.close();
});

const routeTo = (name: string) => {
  const { type, status } = app.connectionOf(home.device(name).deviceId) ?? {};
  return `${type} ${status}`;
};
const eventually = vi.waitFor<void>;
const send = (name: string, change: object) =>
  app.connectionOf(home.device(name).deviceId)!.client!.send({ type: 'request', ...change });
/** How often the phone has called the kitchen lamp. */
const calls = () =>
  home
    .device('Kitchen lamp')
    .journal.list('PMR-SYN')
    .filter(({ body }) => String(body).includes(home.device('Kitchen lamp').deviceId)).length;

it('reaches every device at home and shows its state', async () => {
  await eventually(() => {
    expect(home.devices.map(({ name }) => `${name}: ${routeTo(name)}`)).toEqual(
      home.devices.map(({ name }) => `${name}: local connected`),
    );
  });
  await eventually(() => {
    for (const { deviceId, state } of home.devices)
      expect(app.stateOf(deviceId)).toMatchObject({ type: 'status', fwversion: state.fwversion });
  });
});

it('uses the cloud while a local link is frozen, and returns to that link afterwards', async () => {
  const lamp = home.device('Kitchen lamp');
  // The app only doubts a link that has been silent for a while.
  await eventually(() => expect(app.connectionOf(lamp.deviceId)?.client?.isSilent).toBe(true));
  lamp.atHome.faults.freeze();
  const callsBefore = calls();
  lamp.change({ status: 'on' });
  await eventually(() => expect(routeTo(lamp.name)).toBe('cloud connected'));
  await send(lamp.name, { status: 'off' });
  expect(lamp.state.status).toBe('off');

  lamp.atHome.faults.thaw();
  await eventually(() => expect(routeTo(lamp.name)).toBe('local connected'));
  await eventually(() => expect(calls() - callsBefore).toBeGreaterThanOrEqual(15));
  await send(lamp.name, { status: 'on' });
  await eventually(() => expect(lamp.state.status).toBe('on'));
  expect(lamp.journal.list('request').at(-1)?.via).toBe('tcp');
});

it('delivers commands through the cloud while a device’s own server is down, and finds the device again', async () => {
  const lamp = home.device('Dining lamp');
  await lamp.atHome.unplug();
  await send(lamp.name, { brightness: { percentage: 33 } });
  await eventually(() => expect(lamp.state.brightness).toEqual({ percentage: 33 }));
  await eventually(() => expect(routeTo(lamp.name)).toBe('cloud connected'));

  await lamp.atHome.plugIn();
  await eventually(() => expect(routeTo(lamp.name)).toBe('local connected'));
  await send(lamp.name, { brightness: { percentage: 44 } });
  expect(lamp.state.brightness).toEqual({ percentage: 44 });
});

it('shows changes that were made at home while the live channel was down', async () => {
  const lamp = home.device('Sofa lamp');
  const isDown = eventually(() => expect(app.socket.connected).toBe(false));
  await home.cloud.unplug();
  await isDown;
  lamp.change({ brightness: { percentage: 71 } });
  await home.cloud.plugIn();
  await eventually(() =>
    expect(app.stateOf(lamp.deviceId)).toMatchObject({ brightness: { percentage: 71 } }),
  );
});
