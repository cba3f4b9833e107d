import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

// This button shows whether a group is on, and switches all its devices. A group of lights is on if any light is on. Any
// other group is off if any device is off.

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, AIR_PUVRA: PURIFIER, ZR2: VACUUM } = ProductIds;

const ON = { status: 'on' };
const OFF = { status: 'off' };
const CLEANING = { cleaning: 'on' };
const IDLE = { cleaning: 'off' };
const SILENT = {}; // has reported nothing yet

// Lights also get the fade times of the group.
const LIGHT_ON = { status: 'on', temp_fade: { in: 0, out: 0 } };
const LIGHT_OFF = { status: 'off', temp_fade: { in: 0, out: 0 } };

const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

/** Shows the button of a group of two devices. */
function showGroup(productId: string, devices: { left: DeviceState; right: DeviceState }): void {
  home.addDevice('left', devices.left, { productId });
  home.addDevice('right', devices.right, { productId });
  home.addGroup('group', ['left', 'right']);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

it.each([
  ['lamps, one of which is on', { product: LAMP, left: OFF, right: ON, sent: LIGHT_OFF }],
  ['LED shields, one of which is on', { product: SHIELD, left: SILENT, right: ON, sent: LIGHT_OFF }],
  ['air purifiers, none of which is off', { product: PURIFIER, left: ON, right: SILENT, sent: OFF }],
  ['vacuums, none of which is idle', { product: VACUUM, left: CLEANING, right: SILENT, sent: IDLE }],
])('the button is on, and switches all off, for %s', async (_, { product, left, right, sent }) => {
  showGroup(product, { left, right });
  await expect.element(button).toBeChecked();

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'left', ...sent },
    { to: 'right', ...sent },
  ]);
});

it.each([
  ['lamps, none of which is on', { product: LAMP, left: OFF, right: SILENT, sent: LIGHT_ON }],
  ['air purifiers, one of which is off', { product: PURIFIER, left: ON, right: OFF, sent: ON }],
])('the button is off, and switches all on, for %s', async (_, { product, left, right, sent }) => {
  showGroup(product, { left, right });
  // `not.toBeChecked` would also accept a button that doesn’t tell screen readers its state.
  await expect.element(button).toHaveAttribute('aria-checked', 'false');

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'left', ...sent },
    { to: 'right', ...sent },
  ]);
});

describe('a device out of reach doesn’t count, and gets no command,', () => {
  it('in a group of lamps', async () => {
    showGroup(LAMP, { left: OFF, right: ON });
    home.setConnection('right', { status: 'offline' });
    await expect.element(button).toHaveAttribute('aria-checked', 'false');

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'left', ...LIGHT_ON }]);
  });

  it('in a group of vacuums', async () => {
    showGroup(VACUUM, { left: CLEANING, right: IDLE });
    home.setConnection('right', { status: 'offline' });
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'left', ...IDLE }]);
  });
});
