import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, AIR_PUVRA: PURIFIER, ZR2: VACUUM } = ProductIds;
const temp_fade = { in: 0, out: 0 }; // the fade times of the group, which only lights get

/** Shows whether the group is on, and switches all its devices. */
const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

function showGroupButton(...devices: string[]): void {
  home.addGroup('group', devices);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

interface Group {
  product: string;
  /** The status that each device has reported. Missing if the device hasn't reported any. */
  first: 'on' | 'off';
  second?: 'on' | 'off';
  isOn: boolean;
  sent: DeviceState;
}

it.each<[string, Group]>([
  [
    'lamps is on, and switches all off, if any lamp is on',
    { product: LAMP, first: 'off', second: 'on', isOn: true, sent: { status: 'off', temp_fade } },
  ],
  [
    'lamps is off, and switches all on, if no lamp has reported that it is on',
    { product: LAMP, first: 'off', isOn: false, sent: { status: 'on', temp_fade } },
  ],
  [
    'air purifiers is off, and switches all on, if any purifier is off',
    { product: PURIFIER, first: 'on', second: 'off', isOn: false, sent: { status: 'on' } },
  ],
  [
    'air purifiers is on, and switches all off, if no purifier has reported that it is off',
    { product: PURIFIER, first: 'on', isOn: true, sent: { status: 'off' } },
  ],
])('the button of a group of %s', async (_, { product, first, second, isOn, sent }) => {
  home.addDevice('first', { status: first }, { productId: product });
  home.addDevice('second', { status: second }, { productId: product });
  showGroupButton('first', 'second');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'first', ...sent },
    { to: 'second', ...sent },
  ]);
});

// A device out of reach doesn't count, and gets no command.
it.each<
  [string, { product: string; near: DeviceState; away: DeviceState; isOn: boolean; sent: DeviceState }]
>([
  [
    'LED shields is off if the only shield that is on is out of reach',
    {
      product: SHIELD,
      near: { status: 'off' },
      away: { status: 'on' },
      isOn: false,
      sent: { status: 'on', temp_fade },
    },
  ],
  [
    'vacuums is on if the only vacuum that is off is out of reach',
    {
      product: VACUUM,
      near: { cleaning: 'on' },
      away: { cleaning: 'off' },
      isOn: true,
      sent: { cleaning: 'off' },
    },
  ],
])('the button of a group of %s', async (_, { product, near, away, isOn, sent }) => {
  home.addDevice('near', near, { productId: product });
  home.addDevice('away', away, { productId: product });
  home.setConnection('away', { status: 'offline' });
  showGroupButton('near', 'away');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'near', ...sent }]);
});
