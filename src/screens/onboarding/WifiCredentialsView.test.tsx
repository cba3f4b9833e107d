import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { wifiActions } from '#/devices/wifiSlice';
import { openStep } from './testing/openStep';

const productId = ProductIds.E27_RGB;
const nameField = page.getByPlaceholder('Wi-Fi name');
const password = page.getByPlaceholder('Wi-Fi password');

describe('the Wi-Fi form, for a lamp that lists its networks', () => {
  const networks = [
    { ssid: 'Home', rssi: -40 },
    { ssid: 'Guests', rssi: -40 },
  ];
  const context = { ssid: 'Home', password: 'warm-welcome', bleUuid: 'lamp', networks };
  /** The label of the chosen network. A click on it opens the list of networks. */
  const chosenNetwork = page.getByText('Wi-Fi name');

  it('clears the password if another network is chosen', async () => {
    await openStep('WIFI_PROMPT', { productId, context });
    await expect.element(password).toHaveValue('warm-welcome');

    await chosenNetwork.click();
    await page.getByText('Guests').click();

    await expect.element(password).toHaveValue('');
  });

  it('stores the password only if the user wants to', async () => {
    const home = openTestControls();
    home.store.dispatch(wifiActions.setWifiCredentials({ ssid: 'Home', password: 'warm-welcome' }));
    const { events } = await openStep('WIFI_PROMPT', { productId, context, home });
    await chosenNetwork.click();
    await page.getByText('Guests').click();
    await userEvent.fill(password, 'for guests');

    await page.getByRole('button', { name: 'Remember Wi-Fi', exact: true }).click(); // unticks it
    await page.getByRole('button', { name: 'Connect device', exact: true }).click();

    await expect
      .poll(() => events.slice(-3))
      .toEqual([
        { type: 'ENTER_SSID', data: 'Guests' },
        { type: 'ENTER_PASSWORD', data: 'for guests' },
        { type: 'SUBMIT' },
      ]);
    expect(home.store.getState().wifi).toMatchObject({ ssid: 'Guests', password: '' });
  });

  it('does not let the keyboard correct the name of the network', async () => {
    await openStep('WIFI_PROMPT', { productId, context });
    await chosenNetwork.click(); // opens the list of networks, which has a field for others

    await expect.element(nameField).toHaveAttribute('autocapitalize', 'none');
    await expect.element(nameField).toHaveAttribute('autocorrect', 'off');
  });
});

describe('the Wi-Fi form, for a lamp that lists no networks', () => {
  const context = { ssid: '', password: '', networks: [] };

  it('moves from the name to the password with Enter, and submits both with another Enter', async () => {
    const { events } = await openStep('WIFI_PROMPT', { productId, context });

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

  it('does not let the keyboard correct the name and the password', async () => {
    await openStep('WIFI_PROMPT', { productId, context });

    for (const field of [nameField, password]) {
      await expect.element(field).toHaveAttribute('autocapitalize', 'none');
      await expect.element(field).toHaveAttribute('autocorrect', 'off');
    }
  });

  it('does not let the browser fill in the password of the account', async () => {
    await openStep('WIFI_PROMPT', { productId, context });

    await expect.element(password).toHaveAttribute('autocomplete', 'new-password');
  });
});
