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

interface Pair {
  /** The product id of both devices. */
  product: string;
  left: DeviceState;
  right: DeviceState;
  /** Whether the right device goes out of reach after it has reported its state. */
  isRightOffline?: boolean;
}

/** Shows the button of a group with two devices. */
function showGroup({ product: productId, left, right, isRightOffline }: Pair): void {
  home.addDevice('left', left, { productId });
  home.addDevice('right', right, { productId });
  home.addGroup('group', ['left', 'right']);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
  if (isRightOffline) home.setConnection('right', { status: 'offline' });
}

it.each<[string, Pair & { isOn: boolean }]>([
  ['on if a lamp is on', { product: LAMP, left: OFF, right: ON, isOn: true }],
  ['on if an LED shield is on', { product: SHIELD, left: OFF, right: ON, isOn: true }],
  ['off if no lamp is on', { product: LAMP, left: OFF, right: SILENT, isOn: false }],
  [
    'off if only a lamp out of reach is on',
    { product: LAMP, left: OFF, right: ON, isRightOffline: true, isOn: false },
  ],
  ['off if an air purifier is off', { product: PURIFIER, left: ON, right: OFF, isOn: false }],
  ['on if no air purifier is off', { product: PURIFIER, left: ON, right: SILENT, isOn: true }],
  ['on if no vacuum is idle', { product: VACUUM, left: CLEANING, right: SILENT, isOn: true }],
  [
    'on if only a vacuum out of reach is idle',
    { product: VACUUM, left: CLEANING, right: IDLE, isRightOffline: true, isOn: true },
  ],
])('a group is shown as %s', async (_, { isOn, ...pair }) => {
  showGroup(pair);
  // `not.toBeChecked` would also accept a button that doesn’t tell screen readers its state.
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
});

// Lights also get the fade times of the group.
const fade = { temp_fade: { in: 0, out: 0 } };
const LIGHT_ON = { ...ON, ...fade };
const LIGHT_OFF = { ...OFF, ...fade };

it.each<[string, Pair & { sent: DeviceState }]>([
  ['lamps on, even a silent one', { product: LAMP, left: OFF, right: SILENT, sent: LIGHT_ON }],
  ['lamps off, even one that is already off', { product: LAMP, left: OFF, right: ON, sent: LIGHT_OFF }],
  ['LED shields off, even a silent one', { product: SHIELD, left: ON, right: SILENT, sent: LIGHT_OFF }],
  ['air purifiers on', { product: PURIFIER, left: OFF, right: SILENT, sent: ON }],
  ['vacuums off', { product: VACUUM, left: CLEANING, right: SILENT, sent: IDLE }],
])('the button switches all %s', async (_, { sent, ...pair }) => {
  showGroup(pair);

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'left', ...sent },
    { to: 'right', ...sent },
  ]);
});

it('a device out of reach gets no command', async () => {
  showGroup({ product: LAMP, left: ON, right: ON, isRightOffline: true });

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'left', ...LIGHT_OFF }]);
});
