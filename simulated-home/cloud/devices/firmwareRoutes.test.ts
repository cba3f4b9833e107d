/*
 * Follows an app's way to new firmware for the bedside lamp: finding the newest version, listing
 * all versions and getting the link to an image. The tests share one home, as they just read from
 * it.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';

/** The newest firmware for the bedside lamp, which still runs an older version. */
const NEWEST = 'V1.1.1.312';

let home: TestHome;
let app: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

describe('the cloud', () => {
  it('returns the newest firmware for a lamp', async () => {
    expect(await findNewest()).toEqual({ firmwareVersion: NEWEST, firmwareImageId: expect.any(String) });
  });

  it('lists all versions for a product', async () => {
    const { productId, hardwareRevision } = home.device('Bedside lamp').record;

    const { body } = await app(`GET /firmware/listByProductId/${productId}/${hardwareRevision}`);

    // `toEqual` also compares the order, so the newest version has to come first.
    expect(body).toEqual([
      await findNewest(),
      { firmwareVersion: 'V1.1.1.310', firmwareImageId: expect.any(String) },
    ]);
  });

  it('returns a secure link to the image of a version', async () => {
    // Image ids are derived by the cloud, so the test asks for one instead of containing it.
    const { firmwareImageId } = await findNewest();

    expect(await app(`GET /firmware/download/${firmwareImageId}`)).toMatchObject({
      body: {
        versionNumber: NEWEST,
        firmwareImageUrl: expect.stringContaining(`${home.cloud.secureUrl}/`),
      },
    });
  });
});

async function findNewest() {
  const { productId, manufacturerId, hardwareRevision } = home.device('Bedside lamp').record;
  // Encoding keeps each value within its own path segment. The "@" of a product id becomes "%40".
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');
  // The version in the query doesn't affect the result: the cloud picks by product and hardware
  // revision.
  const { body } = await app(`GET /firmware/${path}?deviceFirmwareVersion=V1.1.1.310`);
  return body as { firmwareVersion: string; firmwareImageId: string };
}
