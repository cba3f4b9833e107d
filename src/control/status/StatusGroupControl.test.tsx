import { beforeEach, expect, it } from 'vitest';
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
const SILENT = {}; // has reported nothing yet, but is switched like the others

// Lights also get the fade times of the group.
const LIGHT_ON = { status: 'on', temp_fade: { in: 0, out: 0 } };
const LIGHT_OFF = { status: 'off', temp_fade: { in: 0, out: 0 } };

const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

/** Shows the button of a group. The keys of `devices` are the ids of its devices. */
function showGroup(productId: string, devices: Record<string, DeviceState>): void {
  for (const [id, state] of Object.entries(devices)) home.addDevice(id, state, { productId });
  home.addGroup('group', Object.keys(devices));
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

it.each([
  ['on if a lamp is on', { product: LAMP, left: OFF, right: ON, isOn: true, sent: LIGHT_OFF }],
  ['on if an LED shield is on', { product: SHIELD, left: SILENT, right: ON, isOn: true, sent: LIGHT_OFF }],
  ['off if no lamp is on', { product: LAMP, left: OFF, right: SILENT, isOn: false, sent: LIGHT_ON }],
  ['off if an air purifier is off', { product: PURIFIER, left: ON, right: OFF, isOn: false, sent: ON }],
  ['on if no air purifier is off', { product: PURIFIER, left: ON, right: SILENT, isOn: true, sent: OFF }],
  ['on if no vacuum is idle', { product: VACUUM, left: CLEANING, right: SILENT, isOn: true, sent: IDLE }],
])('the button is %s, and switches all devices', async (_, { product, left, right, isOn, sent }) => {
  showGroup(product, { left, right });
  // `not.toBeChecked` would also accept a button that doesn’t tell screen readers its state.
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'left', ...sent },
    { to: 'right', ...sent },
  ]);
});

it.each([
  ['lamp', { product: LAMP, near: OFF, far: ON, isOn: false, sent: LIGHT_ON }],
  ['vacuum', { product: VACUUM, near: CLEANING, far: IDLE, isOn: true, sent: IDLE }],
])('a %s out of reach doesn’t count, and gets no command', async (_, { product, near, far, isOn, sent }) => {
  showGroup(product, { near, far });
  home.setConnection('far', { status: 'offline' });
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'near', ...sent }]);
});
