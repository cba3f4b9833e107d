import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { releaseFirmware } from './cloud/devices/firmwareRoutes.ts';
import { type CloudCaller, createCaller } from './testing/createCaller.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

let home: TestHome;
let demo: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

/** Returns the link to the latest firmware image for a device, and its version. */
async function findImage(name: string): Promise<{ url: string; version: string }> {
  const { productId, manufacturerId, hardwareRevision } = home.device(name).record;
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');
  const newest = (await demo(`GET /firmware/${path}`)).body as Record<string, string>;
  const details = (await demo(`GET /firmware/download/${newest.firmwareImageId}`)).body;
  return { url: (details as Record<string, string>).firmwareImageUrl!, version: newest.firmwareVersion! };
}

test('a device installs its image and restarts with it', async () => {
  const lamp = home.device('Bedside lamp');
  const onState = vi.fn();
  home.cloud.devices.on('state', (_device, state) => onState(state));
  const { url, version } = await findImage(lamp.name);
  expect(await lamp.receive({ type: 'fw_update', url }, 'rest')).toEqual({ type: 'success' });
  expect(lamp.firmwareVersion).not.toBe(version);
  await vi.waitFor(() => expect(onState).toHaveBeenCalledWith({ fwversion: version }));
  expect(lamp).toMatchObject({ connected: true, firmwareVersion: version });
});

test('a device refuses images for other devices and invalid links', async () => {
  const lamp = home.device('Sofa lamp');
  const { url } = await findImage('Robot vacuum');
  const links = [url, `${url}0`, `${home.cloud.url}/assets/light.jpg`, 'nonsense'];
  for (const link of links)
    expect(await lamp.receive({ type: 'fw_update', url: link }, 'rest')).toMatchObject({ type: 'error' });
  expect(lamp.firmwareVersion).toBe('V1.1.1.310');
});

test('a device that is unplugged during an update stays offline and keeps its version', async () => {
  const shield = home.device('Vanteri shield');
  releaseFirmware(home.cloud, { ...shield.record });
  const { url, version } = await findImage(shield.name);
  expect(version).toBe('V1.1.1.1306');
  const answer = shield.receive({ type: 'fw_update', url }, 'rest');
  await shield.unplug();
  expect(await answer).toMatchObject({ type: 'error' });
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(shield).toMatchObject({ connected: false, firmwareVersion: 'V1.1.1.1305' });
});
