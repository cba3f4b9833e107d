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
  // After an attack, the app uses the cloud for only two seconds here, instead of 15 minutes. Its regular checks of links
  // are so rare that none runs.
  app = await startAppAtHome(home, { times: { relaySuspicion: 2_000, linkCheck: 600_000 } });
  lamp = home.device('Kitchen lamp');
});
beforeEach(async () => {
  // Once the app no longer suspects the relay of an earlier test, the lamp reconnects.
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
const connectRelay = (options: { holdsProof?: boolean } = {}) =>
  startRelay(app, { address: `${home.subnet}.${60 + relays++}`, lamp, ...options });

async function expectCommandsToArrive(): Promise<void> {
  await app.send(lamp, { brightness: { percentage: 30 } });
  await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 30 }));
}

it('the app uses the cloud if a relay connects while the lamp is connected', async () => {
  await connectRelay();

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

it('the app uses the cloud if a relay connects before the lamp does', async () => {
  refuseLinksAtHome(); // this also disconnects the lamp
  await connectRelay(); // the relay keeps trying to connect
  acceptLinksAtHome(); // now, the lamp can reconnect as well

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

// When the app notices a relay, it closes all links to the lamp. A slow relay that proves only afterwards that it leads to
// the lamp would be the only link, so the app would see no second address. It has to refuse this relay all the same.
it('the app refuses a slow relay if it has noticed another relay in the meantime', async () => {
  const slowRelay = await connectRelay({ holdsProof: true }); // its link isn't complete yet
  await connectRelay();
  await app.untilRoute(lamp, 'cloud'); // the other relay has been noticed

  slowRelay.sendProof();

  await vi.waitFor(() => expect(slowRelay.rejections).toBeGreaterThan(0));
  expect(app.routeTo(lamp)).toBe('cloud');
});

it('the app keeps the lamp’s own link despite a relay if the cloud can’t reach the lamp', async () => {
  const pingThroughCloud = `GET /device/${lamp.record.cloudDeviceId}/ping`;
  home.cloud.faults.add({ what: pingThroughCloud, status: 504 });
  const lampsOwnLink = app.connectionOf(lamp.deviceId);

  const relay = await connectRelay();
  await vi.waitFor(() => expect(relay.rejections).toBeGreaterThan(1)); // after its first rejection, the relay has tried again

  expect(app.connectionOf(lamp.deviceId)).toBe(lampsOwnLink);
  await expectCommandsToArrive();
});

function refuseLinksAtHome(): void {
  app.store.dispatch(appActions.setCloudOnly(true));
  app.connectionOf(lamp.deviceId)?.client?.disconnect();
}

function acceptLinksAtHome(): void {
  app.store.dispatch(appActions.setCloudOnly(false));
}
