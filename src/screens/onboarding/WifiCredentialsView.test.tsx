import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getState } from '#/core/store/storeAccess';
import { wifiActions } from '#/devices/wifiSlice';
import { button } from '#/ui/testing/button';
import { openStep } from './testing/openStep';

// During its setup, a lamp needs the name and password of the home's Wi-Fi. Some lamps list the networks that they can
// reach. For others, the user has to enter the name.

const password = page.getByPlaceholder('Wi-Fi password');
const nameField = page.getByPlaceholder('Wi-Fi name');

describe('the Wi-Fi form for a lamp that lists its networks', () => {
  const networks = [
    { ssid: 'Home', rssi: -40 },
    { ssid: 'Guests', rssi: -40 },
  ];
  const context = { ssid: 'Home', password: 'warm-welcome', bleUuid: 'lamp', networks };

  const chosenNetwork = button('Wi-Fi name Home'); // opens the list of networks
  const rememberRow = button('Remember Wi-Fi');
  const rememberSwitch = page.getByRole('switch', { name: 'Remember Wi-Fi' });
  const connectButton = button('Connect device');

  it('submits the chosen network with its password', async () => {
    const { events } = await openStep('WIFI_PROMPT', { context });

    await chosenNetwork.click();
    await page.getByText('Guests').click();
    await password.fill('for guests');
    await connectButton.click();

    await expect.poll(() => events).toContainEqual({ type: 'SUBMIT' });
    expect(events).toEqual([
      { type: 'ENTER_SSID', data: 'Guests' }, // sent with the choice, so that the list marks this network
      // The form always submits both of its values.
      { type: 'ENTER_SSID', data: 'Guests' },
      { type: 'ENTER_PASSWORD', data: 'for guests' },
      { type: 'SUBMIT' },
    ]);
  });

  it('can’t be submitted with a password of less than 8 characters', async () => {
    await openStep('WIFI_PROMPT', { context });

    await password.fill('7 chars');
    await expect.element(connectButton).toBeDisabled();

    await password.fill('8 chars!');
    await expect.element(connectButton).toBeEnabled();
  });

  it('clears the password if another network is chosen', async () => {
    await openStep('WIFI_PROMPT', { context });
    await expect.element(password).toHaveValue('warm-welcome');

    await chosenNetwork.click();
    await page.getByText('Guests').click();

    await expect.element(button('Wi-Fi name Guests')).toBeVisible();
    await expect.element(password).toHaveValue('');
  });

  it('lets the user enter the name of a hidden network below the list', async () => {
    const { events } = await openStep('WIFI_PROMPT', { context });

    await chosenNetwork.click();
    await userEvent.fill(nameField, 'Hidden');
    await userEvent.keyboard('{Enter}');

    await expect.element(button('Wi-Fi name Hidden')).toBeVisible();
    expect(events).toEqual([{ type: 'ENTER_SSID', data: 'Hidden' }]);
  });

  it('doesn’t correct the name of a hidden network', async () => {
    await openStep('WIFI_PROMPT', { context });

    await chosenNetwork.click();

    await expect.element(nameField).toHaveAttribute('autocapitalize', 'none');
    await expect.element(nameField).toHaveAttribute('autocorrect', 'off');
  });

  it('stores the password if the user ticks "Remember Wi-Fi"', async () => {
    await openStep('WIFI_PROMPT', { context });
    await expect.element(rememberSwitch).not.toBeChecked();

    await rememberRow.click();
    await connectButton.click();

    await expect.poll(() => getState().wifi).toMatchObject({ ssid: 'Home', password: 'warm-welcome' });
  });

  it('removes the stored password if the user unticks "Remember Wi-Fi"', async () => {
    const home = openTestControls();
    home.store.dispatch(wifiActions.setWifiCredentials({ ssid: 'Office', password: 'old password' }));
    await openStep('WIFI_PROMPT', { context, home });
    await expect.element(rememberSwitch).toBeChecked(); // because a password is stored

    await rememberRow.click();
    await connectButton.click();

    await expect.poll(() => getState().wifi).toMatchObject({ ssid: 'Home', password: '' });
  });
});

describe('the Wi-Fi form for a lamp that lists no networks', () => {
  const context = { ssid: '', password: '', networks: [] };

  it('can be filled in and submitted with Enter', async () => {
    const { events } = await openStep('WIFI_PROMPT', { context });

    await userEvent.fill(nameField, 'Hidden');
    await userEvent.keyboard('{Enter}');
    await expect.element(password).toHaveFocus();
    await userEvent.keyboard('warm-welcome{Enter}');

    await expect.poll(() => events).toContainEqual({ type: 'SUBMIT' });
    expect(events).toEqual([
      { type: 'ENTER_SSID', data: 'Hidden' },
      { type: 'ENTER_PASSWORD', data: 'warm-welcome' },
      { type: 'SUBMIT' },
    ]);
  });

  it.each([
    ['name', { field: nameField, autocomplete: 'off' }],
    // With any other value than "new-password", browsers fill in the password of the account.
    ['password', { field: password, autocomplete: 'new-password' }],
  ])('neither corrects the %s nor lets the browser fill it in', async (_, { field, autocomplete }) => {
    await openStep('WIFI_PROMPT', { context });

    await expect.element(field).toHaveAttribute('autocapitalize', 'none');
    await expect.element(field).toHaveAttribute('autocorrect', 'off');
    await expect.element(field).toHaveAttribute('autocomplete', autocomplete);
  });
});
