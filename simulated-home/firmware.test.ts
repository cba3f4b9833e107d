import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { releaseFirmware } from './cloud/devices/firmwareRoutes.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { type CloudCaller, createCaller } from './testing/createCaller.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

let home: TestHome;
let demo: CloudCaller;
beforeEach(async () => {
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

it('a device installs its image, and restarts with the new version', async () => {
  const lamp = home.device('Bedside lamp'); // runs an older version
  const onState = vi.fn();
  home.cloud.devices.on('state', (_device, state) => onState(state));
  const image = await findLatestImage(lamp);

  // The answer comes before the restart, so the lamp still runs the old version.
  expect(await install(lamp, image.url)).toEqual({ type: 'success' });
  expect(lamp.firmwareVersion).not.toBe(image.version);

  await vi.waitFor(() => expect(onState).toHaveBeenCalledWith({ fwversion: image.version }));
  expect(lamp).toMatchObject({ connected: true, firmwareVersion: image.version });
});

describe('a device refuses', () => {
  it.each<[what: string, error: string, getLink: () => string | Promise<string>]>([
    [
      'an image for another device',
      'The firmware is for another device',
      async () => (await findLatestImage(home.device('Robot vacuum'))).url,
    ],
    [
      'a link to a missing image',
      "The firmware's address answered 404",
      () => `${home.cloud.secureUrl}/firmware/images/missing`,
    ],
    ['a file that is no image', 'That is no firmware', () => `${home.cloud.secureUrl}/assets/light.jpg`],
    ['something that is no link', 'Invalid URL', () => 'nonsense'],
  ])('%s', async (_what, error, getLink) => {
    const lamp = home.device('Sofa lamp');
    const { firmwareVersion } = lamp;

    const answer = await install(lamp, await getLink());

    expect(answer).toEqual({ type: 'error', error });
    expect(lamp.firmwareVersion).toBe(firmwareVersion);
  });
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

/** Asks a device at home to install the image at this address. Resolves to its answer. */
const install = (device: SimulatedDevice, url: string) => device.receive({ type: 'fw_update', url }, 'rest');

/** Returns the link to the latest firmware image for a device, and its version. */
async function findLatestImage({ record }: SimulatedDevice): Promise<{ url: string; version: string }> {
  const { productId, manufacturerId, hardwareRevision } = record;
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');
  const latest = (await demo(`GET /firmware/${path}`)).body as Record<string, string>;
  const image = (await demo(`GET /firmware/download/${latest.firmwareImageId}`)).body as Record<
    string,
    string
  >;
  return { url: image.firmwareImageUrl!, version: latest.firmwareVersion! };
}
