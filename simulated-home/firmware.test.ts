import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { releaseFirmware } from './cloud/devices/firmwareRoutes.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { type CloudCaller, createCaller } from './testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// An app finds the newest firmware in the cloud, and asks the device to install it. The device then loads the image from
// the cloud.

let home: SimulatedHome;
let app: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

it('the cloud returns a secure link to the newest image', async () => {
  const lamp = home.device('Bedside lamp');
  releaseFirmware(home.cloud, lamp.record, 'V1.1.2.1');

  expect(await findNewestImage(lamp)).toMatchObject({
    versionNumber: 'V1.1.2.1',
    firmwareImageUrl: expect.stringContaining(`${home.cloud.secureUrl}/`),
  });
});

it('a device installs an image, and restarts with the new version', async () => {
  const lamp = home.device('Bedside lamp'); // runs an older version
  const image = await findNewestImage(lamp);
  const onState = vi.fn();
  home.cloud.devices.on('state', (_device, state) => onState(state));

  expect(await install(lamp, image.firmwareImageUrl)).toEqual({ type: 'success' });
  expect(lamp.firmwareVersion).not.toBe(image.versionNumber); // before the restart

  await vi.waitFor(() => expect(onState).toHaveBeenCalledWith({ fwversion: image.versionNumber }));
  expect(lamp.connected).toBe(true);
  expect(lamp.firmwareVersion).toBe(image.versionNumber);
});

describe('a lamp refuses to install', () => {
  it('firmware for a vacuum', async () => {
    const image = await findNewestImage(home.device('Robot vacuum'));

    await expectRefusal(image.firmwareImageUrl, 'The firmware is for another device');
  });

  it('an image that the cloud doesn’t have', async () => {
    const url = `${home.cloud.secureUrl}/firmware/images/missing`;

    await expectRefusal(url, "The firmware's address answered 404");
  });

  it('a photo', async () => {
    await expectRefusal(`${home.cloud.secureUrl}/assets/light.jpg`, 'That is no firmware');
  });

  it('firmware from an invalid URL', async () => {
    await expectRefusal('no link', 'Invalid URL');
  });

  /** Expects that the lamp answers with this error, and keeps its version. */
  async function expectRefusal(url: string, error: string) {
    const lamp = home.device('Sofa lamp');
    const { firmwareVersion } = lamp;

    expect(await install(lamp, url)).toEqual({ type: 'error', error });
    expect(lamp.firmwareVersion).toBe(firmwareVersion);
  }
});

it('a device that is unplugged during an update stays offline and keeps its version', async () => {
  const shield = home.device('Vanteri shield');
  expect(shield.firmwareVersion).toBe('V1.1.1.1305');
  releaseFirmware(home.cloud, shield.record, 'V1.1.1.1306');
  const { firmwareImageUrl } = await findNewestImage(shield);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const answer = install(shield, firmwareImageUrl);
  await shield.unplug();

  expect(await answer).toMatchObject({ type: 'error' });
  await vi.advanceTimersByTimeAsync(60_000); // much longer than a restart takes
  expect(shield.connected).toBe(false);
  expect(shield.firmwareVersion).toBe('V1.1.1.1305');
});

/** Sends the command like a phone at home. The answer also arrives if the device is unplugged in the meantime. */
const install = (device: SimulatedDevice, url: string) => device.receive({ type: 'fw_update', url }, 'rest');

/** Sends the two requests with which apps find a device's newest firmware. */
async function findNewestImage({ record }: SimulatedDevice) {
  const { productId, manufacturerId, hardwareRevision, firmwareVersion } = record;
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');
  const newest = await app(`GET /firmware/${path}?deviceFirmwareVersion=${firmwareVersion}`);
  const { firmwareImageId } = newest.body as { firmwareImageId: string };

  const { body } = await app(`GET /firmware/download/${firmwareImageId}`);
  return body as { firmwareImageUrl: string; versionNumber: string };
}
