import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

/*
 * A lamp of the home that was reset has to be set up again. The app then replaces its old record. But if the home's lamp
 * still answers, the new device is an impostor: anyone nearby could offer a device with the same id.
 */

/** How soon the app repeats a failed deletion from the cloud. */
const DELETION_RETRY = 500;

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  Object.assign(setUp.app.connectionTimeouts, {
    deletionRetry: DELETION_RETRY,
    settling: 1_500, // how long requests to the cloud may be in flight, instead of 15 seconds
  });
});
afterEach(async () => {
  setUp.home.cloud.faults.clear();
  await setUp.cleanUp();
});
afterAll(() => setUp.close());

describe.each([
  ['over its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['over Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])('a reset lamp that is set up again %s', (_, { name, hasBluetooth }) => {
  beforeEach(reportLampsAsOffline); // so the app knows that the lamp is no longer in use

  // The app deletes the lamp's old record. The new one has the same id in the cloud, and must not be deleted as well.
  it('is in the cloud after the setup', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });

    await setUp.finish();

    await new Promise((resolve) => setTimeout(resolve, 2 * DELETION_RETRY)); // in case the app repeats the deletion
    expect(setUp.isInCloud(lamp)).toBe(true);
  });

  it('is removed from the cloud if the user leaves before it has a network', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });
    setUp.tapNext();
    await setUp.untilStep('asking for the home network');

    setUp.leave();

    await vi.waitFor(() => expect(setUp.isInCloud(lamp)).toBe(false));
  });
});

it.each([
  ['a first-generation lamp over Wi-Fi', { name: 'Kitchen lamp', hasBluetooth: false }],
  ['a first-generation lamp over Bluetooth', { name: 'Kitchen lamp', hasBluetooth: true }],
  ['a newer lamp over Wi-Fi', { name: 'Bedside lamp', hasBluetooth: false }],
  ['a newer lamp over Bluetooth', { name: 'Bedside lamp', hasBluetooth: true }],
])('an impostor with the same id cannot replace %s', async (_, { name, hasBluetooth }) => {
  const lamp = setUp.home.device(name);
  await vi.waitFor(() => expect(setUp.app.connectionOf(lamp.deviceId)?.status).toBe('connected'));
  setUp.app.phone.setNetwork({ hasBluetooth });
  await unpackImpostorOf(lamp);

  await setUp.find(); // the setup finds the impostor
  setUp.tapNext(); // the user accepts it
  await setUp.untilStep('error');

  expect(setUp.getContext().error?.errorCode).toBe('OE-DIU'); // device in use
  // The home's lamp was neither removed nor reset.
  expect(setUp.recordOf(lamp)).toBeDefined();
  expect(setUp.isInCloud(lamp)).toBe(true);
  expect(lamp.journal.list('factory_reset')).toEqual([]);
});

/** Makes the cloud respond to pings of lamps as if they were offline. The status is 200 in this case, too. */
function reportLampsAsOffline(): void {
  const body = { msg: 'device is probably offline' };
  setUp.home.cloud.faults.add({ what: 'GET /device/*/ping', status: 200, body });
}

/** Adds a new device that introduces itself with the id of a lamp that is in use. */
async function unpackImpostorOf({ deviceId, productId }: SimulatedDevice): Promise<void> {
  const hardwareRevision = '3'; // that of a newer lamp
  const impostor = await setUp.unpack('Impostor', hardwareRevision);
  const ident = {
    unit_id: deviceId,
    product_id: productId,
    fw_version: 'V1',
    fw_build: '1',
    hw_version: hardwareRevision,
    manufacturer_id: '',
  };
  const answer = { type: 'scan_wifi_results', ident };
  impostor.faults.add({ what: 'scan_wifi', body: answer }); // the app's question over Wi-Fi
  impostor.faults.add({ what: 'pmr-id', body: answer }); // the app's question over Bluetooth
}
