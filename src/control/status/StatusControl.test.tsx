/*
 * Checks what a press on the button of a single device sends for different products, and how the
 * button behaves without a connection. Each test adds a device with the state it has reported,
 * shows the control, clicks it and compares the messages taken from `home`.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { Connection } from '#/communication/connections/connection';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

const { E27, VANTERI_BLACK_SHIELD, PET_WATER_FOUNTAIN, ZR2, AIR_PUVRA } = ProductIds;
/**
 * A locator searches the page each time it is used, so it can be created before any button is
 * shown.
 */
const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

// `before` is what the device has reported. An empty state counts as off, so the first press
// switches the device on.
it.each([
  ['a lamp on', { productId: E27, before: {}, sent: { status: 'on' } }],
  ['a lamp off', { productId: E27, before: { status: 'on' }, sent: { status: 'off' } }],
  ['a shield off', { productId: VANTERI_BLACK_SHIELD, before: { status: 'on' }, sent: { status: 'off' } }],
  ['a fountain on', { productId: PET_WATER_FOUNTAIN, before: {}, sent: { status: 'on' } }],
  ['a vacuum off', { productId: ZR2, before: { cleaning: 'on' }, sent: { cleaning: 'off' } }],
  [
    'an air purifier off, whose fan will start at the middle level next time',
    { productId: AIR_PUVRA, before: { status: 'on' }, sent: { status: 'off', p_level: 2, run_mode: 0 } },
  ],
])('the button switches %s', async (_, { productId, before, sent }) => {
  home.addDevice('device', before, { productId });
  home.show(<StatusControl localDeviceId="device" productId={productId} connectionStatus="connected" />);

  await button.click();

  // Comparing the whole list also rules out a second message and unexpected extra fields.
  expect(home.takeSent()).toEqual([{ to: 'device', ...sent }]);
});

it('the button for the light of an air purifier switches only the light', async () => {
  // The fan is on and the light is off, so a button that confused the two would send `status:
  // 'off'` and fail.
  home.addDevice('purifier', { status: 'on', les: 'off' }, { productId: AIR_PUVRA }); // `les` is the light.
  home.show(
    <StatusControl
      localDeviceId="purifier"
      productId={AIR_PUVRA}
      deviceType="light"
      connectionStatus="connected"
    />,
  );

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'purifier', les: 'on' }]);
});

describe('a lamp that was last on', () => {
  const showLamp = (connectionStatus: Connection['status']) => {
    // The reported status is "on" in all of these tests, so only the connection can make the
    // button look off.
    home.addDevice('lamp', { status: 'on' }, { productId: E27 });
    home.show(<StatusControl localDeviceId="lamp" productId={E27} connectionStatus={connectionStatus} />);
  };

  it('is shown as on while it is connected', async () => {
    showLamp('connected');
    await expect.element(button).toBeChecked();
  });

  it.each(['offline', 'unreachable', 'connecting'] as const)(
    'is shown as off and can’t be switched while it is %s',
    async (connectionStatus) => {
      showLamp(connectionStatus);
      await expect.element(button).toHaveAttribute('aria-checked', 'false');
      await button.click({ force: true }); // without waiting until the button is enabled
      expect(home.takeSent()).toEqual([]);
    },
  );
});
