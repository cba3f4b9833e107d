import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';

let home: TestHome;
let demo: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

it('the cloud lists the latest firmware for a device, and links to its image', async () => {
  const { productId, manufacturerId, hardwareRevision, firmwareVersion } = home.device('Bedside lamp').record;
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');

  const latest = (await demo(`GET /firmware/${path}?deviceFirmwareVersion=v1.1.1.310`)).body as {
    firmwareVersion: string;
    firmwareImageId: string;
  };
  expect(latest.firmwareVersion).not.toBe(firmwareVersion);

  const list = await demo(`GET /firmware/listByProductId/${productId}/${hardwareRevision}`);
  expect(list.body).toContainEqual(latest);

  const image = await demo(`GET /firmware/download/${latest.firmwareImageId}`);
  expect(image.body).toMatchObject({
    versionNumber: latest.firmwareVersion,
    firmwareImageUrl: expect.stringContaining(`${home.cloud.secureUrl}/`),
  });
});
