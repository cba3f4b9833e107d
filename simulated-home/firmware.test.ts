import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { releaseFirmware } from './cloud/devices/firmwareRoutes.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { createCaller } from './testing/createCaller.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// An app asks a device to install an image, which the device then loads from the cloud.

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

/** Asks a device to install the image at this address. Resolves to its answer. */
function install(device: SimulatedDevice, url: string) {
  return device.receive({ type: 'fw_update', url }, 'rest');
}

it('a device installs an image, and restarts with the new version', async () => {
  const lamp = home.device('Bedside lamp'); // runs an older version
  const image = await findLatestImage(lamp);
  const onState = vi.fn();
  home.cloud.devices.on('state', (_device, state) => onState(state));

  expect(await install(lamp, image.url)).toEqual({ type: 'success' });
  expect(lamp.firmwareVersion).not.toBe(image.version); // before the restart

  await vi.waitFor(() => expect(onState).toHaveBeenCalledWith({ fwversion: image.version }));
  expect(lamp).toMatchObject({ connected: true, firmwareVersion: image.version });
});

it('a lamp refuses an image for a vacuum', async () => {
  const imageForVacuum = await findLatestImage(home.device('Robot vacuum'));

  await expectRefusal(imageForVacuum.url, 'The firmware is for another device');
});

it('a lamp refuses a link to a missing image', async () => {
  const url = `${home.cloud.secureUrl}/firmware/images/missing`;

  await expectRefusal(url, "The firmware's address answered 404");
});

it('a lamp refuses a photo', async () => {
  const url = `${home.cloud.secureUrl}/assets/light.jpg`;

  await expectRefusal(url, 'That is no firmware');
});

it('a lamp refuses a text that is no link', async () => {
  await expectRefusal('nonsense', 'Invalid URL');
});

it('a device that is unplugged during an update stays offline and keeps its version', async () => {
  const shield = home.device('Vanteri shield');
  expect(shield.firmwareVersion).toBe('V1.1.1.1305');
  releaseFirmware(home.cloud, shield.record, 'V1.1.1.1306');
  const image = await findLatestImage(shield);

  const answer = install(shield, image.url);
  await shield.unplug();

  expect(await answer).toMatchObject({ type: 'error' });
  await sleep(1500); // after an installation, the device would be back after 1100 ms
  expect(shield).toMatchObject({ connected: false, firmwareVersion: 'V1.1.1.1305' });
});

/** Expects that the sofa lamp answers with this error, and keeps its version. */
async function expectRefusal(url: string, error: string) {
  const lamp = home.device('Sofa lamp');
  const { firmwareVersion } = lamp;

  expect(await install(lamp, url)).toEqual({ type: 'error', error });
  expect(lamp.firmwareVersion).toBe(firmwareVersion);
}

/** Returns the link to the latest firmware image for a device, and its version. */
async function findLatestImage({ record }: SimulatedDevice): Promise<{ url: string; version: string }> {
  const app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  const get = async (path: string) => (await app(`GET ${path}`)).body as Record<string, string>;
  const { productId, manufacturerId, hardwareRevision } = record;
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');
  const latest = await get(`/firmware/${path}`);
  const image = await get(`/firmware/download/${latest.firmwareImageId}`);
  return { url: image.firmwareImageUrl!, version: latest.firmwareVersion! };
}
