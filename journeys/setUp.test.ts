import { describe, expect } from 'vitest';
import type { SimulatedDevice } from '../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../simulated-home/home.ts';
import { HOME_PASSWORD } from '../simulated-home/wireless/wifiNetworks.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// While it looks for new devices, the app calls them by their model. After the setup, their tiles have names such as
// "Puvra 2", because the demo home already has a vacuum of the kind "Puvra".

it('a vacuum can be set up, even after the user went back from the password prompt', async ({
  home,
  unpackDevice,
  phone,
}) => {
  await unpackDevice('@tovra.cleaning.zr2');
  await findNewDevice(phone, 'TR-ZR2');
  await phone.page.goBack();
  // The app is connected to the other devices again.
  await phone.expectSwitch('Kitchen lamp', 'off');
  home.device('Kitchen lamp').change({ status: 'on' });
  await phone.expectSwitch('Kitchen lamp', 'on');

  await findNewDevice(phone, 'TR-ZR2');
  await connectToWifi(phone);
  await finishSetup(phone);

  await phone.expectText('Puvra 2');
});

it('the weather appears once the user has allowed access to the location during a setup', async ({
  openPhone,
}) => {
  const phone = await openPhone({ phone: { locationPermission: 'denied' } });
  await phone.press('Add');
  await phone.press('Add device');
  await phone.press('Next');

  await phone.press('Allow access');
  await phone.press('Allow');
  await phone.press('close');
  await phone.press('Cancel setup');

  await phone.expectText(/^-?\d+°C$/);
});

it('a new purifier is stored with its filter, even if the user scans an unknown code first', async ({
  home,
  unpackDevice,
  phone,
}) => {
  const purifier = await unpackDevice('@tovra.cleaning.airpurifier1');
  await openFilterScanner(phone);

  // The user holds a QR code in front of the camera.
  await phone.runCommand('scan', { value: 'https://tovra.example/c/unknown' });
  await expectHeading(phone, 'Filter not');
  await phone.press('Try again');
  await phone.runCommand('scan', { value: 'https://tovra.example/c/F10002-7K2M' });
  await phone.expectText('Filter recognized');

  for (let page = 1; page <= 3; page++) await phone.press('Next');
  await finishSetup(phone);
  await phone.press('Got it');
  await expect
    .poll(() => home.cloud.storedAccount.settings.devices)
    .toContainEqual(
      expect.objectContaining({
        localDeviceId: purifier.deviceId,
        filterInfo: expect.objectContaining({ key: 'F10002-7K2M' }),
      }),
    );
});

describe('a lamp that is set up again', () => {
  async function setUpSofaLampAgain(home: Home, phone: OpenPhone) {
    await home.device('Sofa lamp').reset();
    await findNewDevice(phone, 'TR-E27C');
    await connectToWifi(phone);
    await finishSetup(phone);
    await phone.switch('Lamp 5').waitFor(); // the home had five lamps
  }

  it('gets a new record and a new tile, even if the cloud is slow to delete the old record', async ({
    home,
    phone,
  }) => {
    const DELETION_TIME = 8000;
    home.cloud.faults.add({ what: 'DELETE /device/*', delay: DELETION_TIME, times: 1 });
    await setUpSofaLampAgain(home, phone);

    expect(await phone.page.getByRole('switch', { name: /^Lamp \d|^Sofa lamp/ }).count()).toBe(1);
    // The new record must not be created before the old one is deleted, or it would be deleted as well.
    const { journal } = home.cloud;
    const { deviceId } = home.device('Sofa lamp');
    const deletion = await journal.waitFor(({ what }) => what.startsWith('DELETE /device/'));
    const registration = await journal.waitFor(
      ({ what, body }) => what === 'POST /device' && JSON.stringify(body).includes(deviceId),
    );
    expect(registration.at - deletion.at).toBeGreaterThanOrEqual(DELETION_TIME);
  });

  it('can be controlled through the cloud', async ({ home, phone }) => {
    const lamp = home.device('Sofa lamp');
    await setUpSofaLampAgain(home, phone);

    phone.setNetwork({ type: 'cellular', wifiName: null });

    await lamp.journal.waitFor(({ via }) => via === 'cloud');
    lamp.change({ status: 'off' });
    await phone.expectSwitch('Lamp 5', 'off');
    await phone.switch('Lamp 5').click();
    await expect.poll(() => lamp.state.status).toBe('on');
  });
});

it('an LED strip that is set up while the cloud is down works, and appears on the other phone later', async ({
  home,
  unpackDevice,
  phones: [phone, otherPhone],
}) => {
  const strip = await unpackDevice('@tovra.lighting.tr-vqmx5.rgbcw');
  await findNewDevice(phone, 'Tovra Bandix Basic');
  await home.cloud.unplug();

  await connectToWifi(phone);
  await measureLength(phone, strip);
  await finishSetup(phone);
  strip.change({ status: 'off' });
  await phone.expectSwitch('Bandix Basic 2', 'off');
  await phone.switch('Bandix Basic 2').click();
  await expect.poll(() => strip.state.status).toBe('on');

  await home.cloud.plugIn();
  await otherPhone.expectSwitch('Bandix Basic 2', 'on');
  await expect
    .poll(() => home.cloud.data.value.devices)
    .toContainEqual(expect.objectContaining({ deviceId: strip.deviceId }));
});

const expectHeading = ({ page }: OpenPhone, name: string) => page.getByRole('heading', { name }).waitFor();

/** Starts a setup, and goes on to the prompt for the Wi-Fi password. */
async function findNewDevice(phone: OpenPhone, model: string) {
  await phone.press('Add');
  await phone.press('Add device');
  await expectHeading(phone, 'Connection mode');
  await phone.press('Next');
  await expectHeading(phone, 'Device found');
  await phone.expectText(model);
  await phone.press('Connect device');
  await phone.page.getByPlaceholder('Wi-Fi password').waitFor();
}

async function connectToWifi(phone: OpenPhone) {
  await phone.page.getByPlaceholder('Wi-Fi password').fill(HOME_PASSWORD);
  await phone.press('Connect device');
}

/** Lets a new LED strip measure its length, because users can cut it. */
async function measureLength(phone: OpenPhone, strip: SimulatedDevice) {
  await expectHeading(phone, 'Length Detection');
  await phone.press('Next');
  await strip.journal.waitFor(({ body }) => Object(body).length_detection === 1);
}

async function finishSetup(phone: OpenPhone) {
  await expectHeading(phone, 'All done!');
  await phone.press('Finish setup');
  await phone.page.getByRole('tab', { name: 'Devices', selected: true }).waitFor();
}

/** Sets up a purifier until the user is asked to scan the code on its filter. */
async function openFilterScanner(phone: OpenPhone) {
  await findNewDevice(phone, 'TR-PQ3');
  await connectToWifi(phone);
  await expectHeading(phone, 'More from your Air Puvra');
  await phone.press('Next');
  await phone.press("Don't allow");
  await phone.press('Next');
  await phone.press('Allow camera');
  await phone.press('Allow');
}
