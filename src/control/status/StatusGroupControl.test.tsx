import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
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
  /** The state of a device out of reach, which doesn't count, and gets no command. */
  away: DeviceState;
  isOn: boolean;
  sent: DeviceState;
}

// The button shows whether the group is on, and switches all its devices within reach.
it.each<[string, Group]>([
  [
    'lamps is on, and switches all off, if any lamp is on',
    { product: LAMP, first: OFF, second: ON, away: OFF, isOn: true, sent: { ...OFF, temp_fade } },
  ],
  [
    'lamps is off, and switches all on, if no lamp has reported that it is on',
    { product: LAMP, first: OFF, second: SILENT, away: ON, isOn: false, sent: { ...ON, temp_fade } },
  ],
  [
    'LED shields is off, and switches all on, if no shield has reported that it is on',
    { product: SHIELD, first: OFF, second: SILENT, away: ON, isOn: false, sent: { ...ON, temp_fade } },
  ],
  [
    'air purifiers is off, and switches all on, if any purifier is off',
    { product: PURIFIER, first: ON, second: OFF, away: ON, isOn: false, sent: ON },
  ],
  [
    'air purifiers is on, and switches all off, if no purifier has reported that it is off',
    { product: PURIFIER, first: ON, second: SILENT, away: OFF, isOn: true, sent: OFF },
  ],
  [
    'vacuums is on, and switches all off, if no vacuum has reported that it is off',
    { product: VACUUM, first: CLEANING, second: SILENT, away: IDLE, isOn: true, sent: IDLE },
  ],
])('the button of a group of %s', async (_, { product, first, second, away, isOn, sent }) => {
  const home = openTestControls();
  home.addDevice('first', first, { productId: product });
  home.addDevice('second', second, { productId: product });
  home.addDevice('away', away, { productId: product });
  home.setConnection('away', { status: 'offline' });
  home.addGroup('group', ['first', 'second', 'away']);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
  const button = page.getByRole('switch');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'first', ...sent },
    { to: 'second', ...sent },
  ]);
});
