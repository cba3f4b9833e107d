import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, AIR_PUVRA: PURIFIER, ZR2: VACUUM } = ProductIds;
const temp_fade = { in: 0, out: 0 }; // the fade times of the group, which only lights get

const ON = { status: 'on' };
const OFF = { status: 'off' };
const CLEANING = { cleaning: 'on' };
const IDLE = { cleaning: 'off' };
const SILENT = {}; // has reported nothing yet

interface Group {
  product: string;
  first: DeviceState;
  second: DeviceState;
  isOn: boolean;
  sent: DeviceState;
}

const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

function showButton(devices: string[]): void {
  home.addGroup('group', devices);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

// The button shows whether the group is on, and switches all its devices.
it.each<[string, Group]>([
  [
    'lamps is on, and switches all off, if any lamp is on',
    { product: LAMP, first: OFF, second: ON, isOn: true, sent: { ...OFF, temp_fade } },
  ],
  [
    'lamps is off, and switches all on, if no lamp has reported that it is on',
    { product: LAMP, first: OFF, second: SILENT, isOn: false, sent: { ...ON, temp_fade } },
  ],
  [
    'LED shields is on, like that of lamps, if any shield is on',
    { product: SHIELD, first: SILENT, second: ON, isOn: true, sent: { ...OFF, temp_fade } },
  ],
  [
    'air purifiers is off, and switches all on, if any purifier is off',
    { product: PURIFIER, first: ON, second: OFF, isOn: false, sent: ON },
  ],
  [
    'air purifiers is on, and switches all off, if no purifier has reported that it is off',
    { product: PURIFIER, first: ON, second: SILENT, isOn: true, sent: OFF },
  ],
  [
    'vacuums is on, and switches all off, if no vacuum has reported that it is off',
    { product: VACUUM, first: CLEANING, second: SILENT, isOn: true, sent: IDLE },
  ],
])('the button of a group of %s', async (_, { product, first, second, isOn, sent }) => {
  home.addDevice('first', first, { productId: product });
  home.addDevice('second', second, { productId: product });
  showButton(['first', 'second']);
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'first', ...sent },
    { to: 'second', ...sent },
  ]);
});

// If the device out of reach counted, the button would show the opposite.
it.each([
  ['lamp', { product: LAMP, near: OFF, away: ON, isOn: false, sent: { ...ON, temp_fade } }],
  ['vacuum', { product: VACUUM, near: CLEANING, away: IDLE, isOn: true, sent: IDLE }],
])('a %s out of reach doesn’t count for the button of its group, and gets no command', async (_, group) => {
  home.addDevice('near', group.near, { productId: group.product });
  home.addDevice('away', group.away, { productId: group.product });
  home.setConnection('away', { status: 'offline' });
  showButton(['near', 'away']);
  await expect.element(button).toHaveAttribute('aria-checked', String(group.isOn));

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'near', ...group.sent }]);
});
