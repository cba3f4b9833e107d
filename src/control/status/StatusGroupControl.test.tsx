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
const SILENT = {}; // has reported nothing yet

const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

/** Shows the button of a group with two devices. */
function showGroup(productId: string, left: DeviceState, right: DeviceState): void {
  home.addDevice('left', left, { productId });
  home.addDevice('right', right, { productId });
  home.addGroup('group', ['left', 'right']);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

it.each([
  ['on if a lamp is on', { product: LAMP, left: OFF, right: ON, isOn: true }],
  ['on if an LED shield is on', { product: SHIELD, left: OFF, right: ON, isOn: true }],
  ['off if no lamp is on', { product: LAMP, left: OFF, right: SILENT, isOn: false }],
  ['off if an air purifier is off', { product: PURIFIER, left: ON, right: OFF, isOn: false }],
  ['on if no air purifier is off', { product: PURIFIER, left: ON, right: SILENT, isOn: true }],
  ['on if no vacuum is idle', { product: VACUUM, left: CLEANING, right: SILENT, isOn: true }],
])('a group is shown as %s', async (_, { product, left, right, isOn }) => {
  showGroup(product, left, right);
  // `not.toBeChecked` would also accept a button that doesn’t tell screen readers its state.
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
});

it.each([
  ['off although a lamp out of reach is on', { product: LAMP, near: OFF, far: ON, isOn: false }],
  ['on although a vacuum out of reach is idle', { product: VACUUM, near: CLEANING, far: IDLE, isOn: true }],
])('a group is shown as %s', async (_, { product, near, far, isOn }) => {
  showGroup(product, near, far);
  home.setConnection('right', { status: 'offline' });
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
});

// Lights also get the fade times of the group.
const fade = { temp_fade: { in: 0, out: 0 } };

it.each([
  ['lamps on', { product: LAMP, before: OFF, sent: { ...ON, ...fade } }],
  ['lamps off', { product: LAMP, before: ON, sent: { ...OFF, ...fade } }],
  ['LED shields off', { product: SHIELD, before: ON, sent: { ...OFF, ...fade } }],
  ['air purifiers on', { product: PURIFIER, before: OFF, sent: ON }],
  ['vacuums off', { product: VACUUM, before: CLEANING, sent: IDLE }],
])(
  'the button switches all %s, even if one has reported nothing yet',
  async (_, { product, before, sent }) => {
    showGroup(product, before, SILENT);

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'left', ...sent },
      { to: 'right', ...sent },
    ]);
  },
);

it('the button also sends the command to a lamp that is already off', async () => {
  showGroup(LAMP, OFF, ON);

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'left', ...OFF, ...fade },
    { to: 'right', ...OFF, ...fade },
  ]);
});

it('a device out of reach gets no command', async () => {
  showGroup(LAMP, ON, ON);
  home.setConnection('right', { status: 'offline' });

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'left', ...OFF, ...fade }]);
});
