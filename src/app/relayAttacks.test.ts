import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';
import { startRelay } from './testing/startRelay';

/*
 * Anyone on the Wi-Fi can relay the messages between a lamp and the app, and then withhold the user's commands. The app
 * can't recognise a relay, but it notices that the lamp answers from two addresses. It then uses the cloud for a while.
 */

let home: TestHome;
let app: AppAtHome;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startTestHome();
  const times = {
    relaySuspicion: 2_000, // how long the app uses the cloud after an attack, instead of 15 minutes
    linkCheck: 600_000, // so long that no regular check of links runs during the tests
  };
  app = await startAppAtHome(home, { times });
  lamp = home.device('Kitchen lamp');
});
beforeEach(async () => {
  // After an attack by an earlier test, the lamp has to reconnect.
  const ownLink = { type: 'local', status: 'connected', ipAddress: lamp.address };
  await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)).toMatchObject(ownLink));
  lamp.change({ brightness: { percentage: 100 } });
});
afterEach(() => home.cloud.faults.clear());
afterAll(async () => {
  await app.close();
  await home.close();
});

let relays = 0;
/** Connects to the app in the lamp's name, from an address that nothing else uses. */
const connectRelay = (options: { delaysProof?: boolean } = {}) =>
  startRelay(app, { address: `${home.subnet}.${60 + relays++}`, lamp, ...options });

async function expectCommandsToArrive(): Promise<void> {
  await app.send(lamp, { brightness: { percentage: 30 } });
  await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 30 }));
}

it('the app uses the cloud if a relay connects after the lamp', async () => {
  await connectRelay();

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

it('the app uses the cloud if a relay and the lamp connect at the same time', async () => {
  setCloudOnly(true); // the app refuses the lamp and the relay, and both keep trying to connect
  await connectRelay();
  setCloudOnly(false);

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

// To be accepted, a relay forwards the lamp's proof that it has the right key.
it('once the app has noticed an attack, it also refuses a relay that was still connecting', async () => {
  const connectingRelay = await connectRelay({ delaysProof: true });
  await attackUntilNoticed();

  connectingRelay.forwardProof();

  await vi.waitFor(() => expect(connectingRelay.rejections).toBeGreaterThan(0));
  expect(connectingRelay.withheldMessages).toBe(0);
  expect(app.routeTo(lamp)).toBe('cloud');
});

it('the app keeps the lamp’s own link if the cloud can’t reach the lamp', async () => {
  home.cloud.faults.add({ what: `GET /device/${lamp.record.cloudDeviceId}/ping`, status: 504 });
  const lampsOwnLink = app.connectionOf(lamp.deviceId);

  const relay = await connectRelay();
  await vi.waitFor(() => expect(relay.rejections).toBeGreaterThan(1)); // the relay has tried again

  expect(app.connectionOf(lamp.deviceId)).toBe(lampsOwnLink);
  await expectCommandsToArrive();
});

/** Connects another relay, and waits until the app uses the cloud because of it. */
async function attackUntilNoticed(): Promise<void> {
  await connectRelay();
  await app.untilRoute(lamp, 'cloud');
}

/** Changes the user's setting to use only the cloud. If it is turned on, the lamp's link at home ends. */
function setCloudOnly(isOn: boolean): void {
  app.store.dispatch(appActions.setCloudOnly(isOn));
  if (isOn) app.connectionOf(lamp.deviceId)?.client?.disconnect();
}
