import { afterEach, beforeEach, expect, it } from 'vitest';
import { type CloudForPhones, startCloudForPhones } from './testing/startCloudForPhones.ts';

// Phones save the settings of the home in the cloud. A phone doesn't always know all of them, and what it doesn't know must
// not be deleted.

let home: CloudForPhones;
beforeEach(async () => {
  home = await startCloudForPhones();
});
afterEach(() => home.close());

it('a phone that saves only some settings deletes neither the automations nor the name of the Wi-Fi', async () => {
  const automations = [{ id: 'evening' }];
  await home.call('POST /settings', { automations, configuration: { ssid: 'Home', isAlexaLinked: true } });

  await home.call('POST /settings', {
    rooms: [],
    devices: [],
    deviceGroups: [],
    routines: [],
    timers: [],
    configuration: { locale: 'de|en', isAlexaLinked: false },
  });

  expect(await home.readSettings()).toMatchObject({
    devices: [],
    automations,
    configuration: { ssid: 'Home', isAlexaLinked: false },
  });
});

it('a phone that has no name for the Wi-Fi doesn’t delete the stored one', async () => {
  await home.call('POST /settings', { configuration: { ssid: 'Home', isAlexaLinked: false } });
  const phone = await home.connectPhone();

  phone.publish('publishSettings', { configuration: { ssid: '', isAlexaLinked: true } });

  await expect
    .poll(home.readSettings)
    .toMatchObject({ configuration: { ssid: 'Home', isAlexaLinked: true } });
});
