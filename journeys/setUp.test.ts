import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { Phone } from '../phone/startPhone.ts';
import { HOME_PASSWORD } from '../simulated-home/wireless/wifiNetworks.ts';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
let page: Page;
let phone: Phone;
let errors: string[];

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const heading = (name: string) => page.getByRole('heading', { name }).waitFor();
const onSwitch = (name: string) =>
  page.locator(`[role=switch][aria-label="${name}"][aria-checked=true]:not([aria-disabled=true])`);

beforeAll(async () => {
  app = await startAppUnderTest();
  ({ page, phone, errors } = await app.openPhone());
  await logIn(page, app.home.cloud.demoAccount);
  await page.getByRole('tab', { name: 'Devices' }).click();
});
afterAll(() => app.close());

const unpack = (name: string, productId: string) =>
  app.home.unpack({ name, productId, hardwareRevision: '3', firmwareVersion: 'V1.1.1.700', level: -40 });

/** Goes from the tabs to the prompt for the Wi-Fi password. */
async function find(model: string) {
  await page
    .getByRole('button', { name: /menu|add/i })
    .first()
    .click();
  await page.getByText('Add device').click();
  await heading('Connection mode');
  await press('Next');
  await heading('Device found');
  await page.getByText(model, { exact: true }).first().waitFor();
  await press('Connect device');
  await page.getByPlaceholder('Wi-Fi password').waitFor();
}

async function goHome() {
  await page.getByPlaceholder('Wi-Fi password').fill(HOME_PASSWORD);
  await press('Connect device');
}

async function finish() {
  await heading('All done!');
  await press('Finish setup');
  await page.getByRole('tab', { name: 'Devices', selected: true }).waitFor();
}

it('adds a second vacuum, even after the user went back from the password prompt', async () => {
  await unpack('Second vacuum', '@tovra.cleaning.zr2');
  await find('TR-ZR2');
  await page.goBack();
  await page.getByRole('tab', { name: 'Devices' }).waitFor();
  app.home.device('Kitchen lamp').change({ status: 'on' });
  await onSwitch('Kitchen lamp').waitFor();

  await find('TR-ZR2');
  await goHome();
  await finish();
  await page.getByText('Puvra 2', { exact: true }).waitFor();
});

it('shows the weather once the user has allowed access to the location during a setup', async () => {
  const other = await app.openPhone({ phone: { locationPermission: 'denied' } });
  await logIn(other.page, app.home.cloud.demoAccount);
  const tap = (name: string) => other.page.getByRole('button', { name, exact: true }).click();
  for (const name of ['Add', 'Add device', 'Next', 'Allow access', 'Allow', 'close', 'Cancel setup'])
    await tap(name);
  await other.page.getByText(/^-?\d+°C$/).waitFor();
});

it('assigns a scanned filter to a new purifier, and ignores codes that only look like a filter’s', async () => {
  const purifier = await unpack('New purifier', '@tovra.cleaning.airpurifier1');
  const scan = (value: string) =>
    fetch(new URL('/phone/scan', phone.url), {
      method: 'POST',
      headers: { Authorization: `Bearer ${phone.token}` },
      body: JSON.stringify({ value }),
    });
  await find('TR-PQ3');
  await goHome();
  await heading('More from your Air Puvra');
  await press('Next');
  await press("Don't allow");
  await press('Next');
  await press('Allow camera');
  await press('Allow');
  const { journal } = app.home.cloud;
  journal.clear();
  await scan('https://tovra.example/c/../settings');
  await heading('Filter not');
  await press('Try again');
  await scan('https://tovra.example/c/F10002-7K2M');
  await page.getByText('Filter recognized').waitFor();
  const requests = journal.list().map(({ what }) => what);
  expect(requests.filter((what) => /\/c\/|qr-code/.test(what))).toEqual([
    'POST /c/..%2Fsettings',
    'POST /c/F10002-7K2M',
    'POST /qr-code-devices',
  ]);
  for (let step = 0; step < 3; step++) await press('Next');
  await finish();
  await press('Got it');
  await vi.waitFor(() =>
    expect(JSON.stringify(app.home.cloud.data.value)).toMatch(
      new RegExp(`"localDeviceId":"${purifier.deviceId}"[^]*F10002`),
    ),
  );
});

it('shows one tile for a lamp that is set up again while its old record is still being deleted', async () => {
  const { faults, journal } = app.home.cloud;
  faults.add({ what: 'DELETE /device/*', delay: 8000, times: 1 });
  const sofa = app.home.device('Sofa lamp');
  await sofa.reset();
  await find('TR-E27C');
  await goHome();
  await finish();
  const deletion = await journal.waitFor(({ what }) => what.startsWith('DELETE /device/'));
  const registration = await journal.waitFor(
    ({ what, body }) => what === 'POST /device' && JSON.stringify(body).includes(sofa.deviceId),
  );
  expect(registration.at - deletion.at).toBeGreaterThanOrEqual(8000);

  const tile = page.getByRole('switch', { name: /^Lamp \d|^Sofa lamp/ });
  await page.getByRole('switch', { name: /^Lamp \d/ }).waitFor();
  expect(await tile.count()).toBe(1);
  // On mobile data, the lamp can only be reached through the cloud.
  phone.setNetwork({ type: 'cellular', wifiName: null });
  await sofa.journal.waitFor(({ via }) => via === 'cloud');
  sofa.change({ status: 'off' });
  await page.getByRole('switch', { name: /^Lamp \d/, checked: false, disabled: false }).click();
  await vi.waitFor(() => expect(sofa.state.status).toBe('on'));
  phone.setNetwork({ type: 'wifi', wifiName: 'Home' });
  expect(errors).toEqual([]);
});

it('sets up an LED strip while the cloud is down, and shows it on the other phone later', async () => {
  const other = await app.openPhone();
  await logIn(other.page, app.home.cloud.demoAccount);
  await other.page.getByRole('tab', { name: 'Devices' }).click();
  const strip = await unpack('New strip', '@tovra.lighting.tr-vqmx5.rgbcw');
  await find('Tovra Bandix Basic');
  await app.home.cloud.unplug();
  await goHome();
  await heading('Length Detection');
  await press('Next');
  await finish();
  expect(strip.journal.list('request').map(({ body }) => body)).toContainEqual(
    expect.objectContaining({ length_detection: 1 }),
  );
  const tile = { name: 'Bandix Basic 2' };
  strip.change({ status: 'off' });
  await page.getByRole('switch', { ...tile, checked: false, disabled: false }).click();
  await vi.waitFor(() => expect(strip.state.status).toBe('on'));

  await app.home.cloud.plugIn();
  await other.page.getByRole('switch', { ...tile, checked: true }).waitFor();
  await vi.waitFor(() =>
    expect(app.home.cloud.data.value.devices).toContainEqual(
      expect.objectContaining({ deviceId: strip.deviceId }),
    ),
  );
});
