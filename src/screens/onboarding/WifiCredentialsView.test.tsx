import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { wifiActions } from '#/devices/wifiSlice';
import { openStep } from './testing/openStep';

// During its setup, a lamp needs the name and password of the home's Wi-Fi. Some lamps list the networks that they can
// reach. For others, the user has to enter the name.

const password = page.getByPlaceholder('Wi-Fi password');
const nameField = page.getByPlaceholder('Wi-Fi name');
const chosenNetwork = page.getByRole('button', { name: 'Wi-Fi name Home' }); // opens the list of networks

const networks = [
  { ssid: 'Home', rssi: -40 },
  { ssid: 'Guests', rssi: -40 },
];
const withNetworks = { ssid: 'Home', password: 'warm-welcome', bleUuid: 'lamp', networks };
const withoutNetworks = { ssid: '', password: '', networks: [] };

describe('the Wi-Fi form for a lamp that lists its networks', () => {
  const rememberRow = page.getByRole('button', { name: 'Remember Wi-Fi', exact: true });
  const rememberSwitch = page.getByRole('switch', { name: 'Remember Wi-Fi' });
  const connectButton = page.getByRole('button', { name: 'Connect device', exact: true });

  async function chooseGuests() {
    await chosenNetwork.click();
    await page.getByText('Guests').click();
  }

  it('clears the password if another network is chosen', async () => {
    await openStep('WIFI_PROMPT', { context: withNetworks });
    await expect.element(password).toHaveValue('warm-welcome');

    await chooseGuests();

    await expect.element(password).toHaveValue('');
  });

  it('submits the chosen network with its password', async () => {
    const { events } = await openStep('WIFI_PROMPT', { context: withNetworks });

    await chooseGuests();
    await password.fill('for guests');
    await connectButton.click();

    await expect
      .poll(() => events)
      .toEqual([
        { type: 'ENTER_SSID', data: 'Guests' }, // sent with the choice, so that the list marks this network
        { type: 'ENTER_SSID', data: 'Guests' }, // This event and the next two are sent with the form.
        { type: 'ENTER_PASSWORD', data: 'for guests' },
        { type: 'SUBMIT' },
      ]);
  });

  it('stores the password if the user ticks "Remember Wi-Fi"', async () => {
    const { home } = await openStep('WIFI_PROMPT', { context: withNetworks });
    await expect.element(rememberSwitch).not.toBeChecked();

    await rememberRow.click();
    await connectButton.click();

    const storedWifi = () => home.store.getState().wifi;
    await expect.poll(storedWifi).toMatchObject({ ssid: 'Home', password: 'warm-welcome' });
  });

  it('removes the stored password if the user unticks "Remember Wi-Fi"', async () => {
    const home = openTestControls();
    home.store.dispatch(wifiActions.setWifiCredentials({ ssid: 'Office', password: 'old password' }));
    await openStep('WIFI_PROMPT', { context: withNetworks, home });
    await expect.element(rememberSwitch).toBeChecked(); // because a password is stored

    await rememberRow.click();
    await connectButton.click();

    const storedWifi = () => home.store.getState().wifi;
    await expect.poll(storedWifi).toMatchObject({ ssid: 'Home', password: '' });
  });
});

it('the Wi-Fi form for a lamp that lists no networks can be filled in and submitted with Enter', async () => {
  const { events } = await openStep('WIFI_PROMPT', { context: withoutNetworks });

  await userEvent.fill(nameField, 'Hidden');
  await userEvent.keyboard('{Enter}');
  await expect.element(password).toHaveFocus();
  await userEvent.keyboard('warm-welcome{Enter}');

  await expect
    .poll(() => events)
    .toEqual([
      { type: 'ENTER_SSID', data: 'Hidden' },
      { type: 'ENTER_PASSWORD', data: 'warm-welcome' },
      { type: 'SUBMIT' },
    ]);
});

it.each([
  ['the name of the network', { field: nameField, autocomplete: 'off' }],
  // With another value than "new-password", browsers fill in the password of the account.
  ['the password', { field: password, autocomplete: 'new-password' }],
])('%s is neither corrected nor filled in automatically', async (_, { field, autocomplete }) => {
  await openStep('WIFI_PROMPT', { context: withoutNetworks });

  await expect.element(field).toHaveAttribute('autocapitalize', 'none');
  await expect.element(field).toHaveAttribute('autocorrect', 'off');
  await expect.element(field).toHaveAttribute('autocomplete', autocomplete);
});

it('the name of a network that the lamp doesn’t list isn’t corrected automatically', async () => {
  await openStep('WIFI_PROMPT', { context: withNetworks });

  await chosenNetwork.click();

  await expect.element(nameField).toHaveAttribute('autocapitalize', 'none');
  await expect.element(nameField).toHaveAttribute('autocorrect', 'off');
});
