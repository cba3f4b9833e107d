import { afterEach, beforeAll, expect, it } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { home } from './testing/phonesAtHome';
import { setUp, startSetUpAtHome } from './testing/startSetUpAtHome';

/*
 * Anyone nearby can offer a new device with the id of a lamp in the home. The app refuses to set it up as long as the real
 * lamp answers.
 */

beforeAll(() => startSetUpAtHome());
afterEach(() => setUp.cleanUp());

it.each([
  ['a first-generation lamp over Wi-Fi', { name: 'Kitchen lamp', hasBluetooth: false }],
  ['a first-generation lamp over Bluetooth', { name: 'Kitchen lamp', hasBluetooth: true }],
  ['a newer lamp over Wi-Fi', { name: 'Bedside lamp', hasBluetooth: false }],
  ['a newer lamp over Bluetooth', { name: 'Bedside lamp', hasBluetooth: true }],
])('a device with the same id cannot replace %s', async (_, { name, hasBluetooth }) => {
  const lamp = home.device(name);
  await setUp.app.untilRoute(lamp, 'local');
  setUp.app.setNetwork({ hasBluetooth });
  await unpackImpostorOf(lamp);

  await setUp.find(); // finds the impostor
  setUp.send({ type: 'NEXT' }); // accepts it

  await setUp.untilStep('ERROR');
  expect(setUp.getContext().error?.errorCode).toBe('OE-DIU'); // device in use
  expect(setUp.recordOf(lamp)).toBeDefined();
  expect(setUp.isInCloud(lamp)).toBe(true);
  expect(lamp.journal.list('factory_reset')).toEqual([]);
});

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
