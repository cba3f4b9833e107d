import { afterEach, beforeEach, expect, it } from 'vitest';
import { readScripts } from './testing/devicesPage.ts';
import { type HomeForScripts, startHomeForScripts } from './testing/startHomeForScripts.ts';

// For developers of devices, the page docs/devices.md has a script that acts as a lamp, the "Workshop lamp".

let home: HomeForScripts;
beforeEach(async () => {
  home = await startHomeForScripts();
});
afterEach(() => home.close());

it('the lamp adds itself to the account, and does what a phone asks', async () => {
  const countBefore = devicesInAccount().length;
  const lamp = await startWorkshopLamp();
  expect(devicesInAccount()).toHaveLength(countBefore + 1);

  const newState = { status: 'on', brightness: { percentage: 40 } };
  expect(await switchOnWorkshopLamp()).toMatchObject([{ type: 'status', ...newState }]);
  expect(await lamp.readLine()).toMatchObject(newState); // the lamp prints its state
});

it('the lamp uses the same key after a restart, because phones have stored it', async () => {
  const lamp = await startWorkshopLamp();
  const devices = structuredClone(devicesInAccount()); // with their keys
  lamp.stop();

  await startWorkshopLamp();

  expect(await switchOnWorkshopLamp()).toMatchObject([{ type: 'status', status: 'on' }]);
  expect(devicesInAccount()).toEqual(devices);
});

function devicesInAccount() {
  return home.cloud.storedAccount.settings.devices;
}

async function startWorkshopLamp() {
  const [script] = readScripts('A device of your own');
  const lamp = home.start(script!, ...home.login);
  await expect.poll(devicesInAccount).toContainEqual(expect.objectContaining({ name: 'Workshop lamp' }));
  return lamp;
}

/** Runs the page's script that switches the kitchen lamp on with 40 %, but for the workshop lamp. */
function switchOnWorkshopLamp() {
  const [script] = readScripts('The encrypted link');
  return home.run(script!.replace('Kitchen lamp', 'Workshop lamp'), ...home.login, home.phoneAddress);
}
