import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

interface Case {
  productId: string;
  first: DeviceState;
  second: DeviceState;
  /** A third device, which is out of reach and doesn't count. */
  away: DeviceState;
  isOn: boolean;
  /** What a press on the group's button sends to the devices within reach. */
  sent: DeviceState;
}
const noFade = { temp_fade: { in: 0, out: 0 } };

it.each<[string, Case]>([
  [
    'lamps is on if one of them is on',
    {
      productId: ProductIds.E27,
      first: { status: 'on' },
      second: { status: 'off' },
      away: { status: 'off' },
      isOn: true,
      sent: { status: 'off', ...noFade },
    },
  ],
  [
    'shields is off if none of them is on',
    {
      productId: ProductIds.VANTERI_BLACK_SHIELD,
      first: { status: 'off' },
      second: {},
      away: { status: 'on' },
      isOn: false,
      sent: { status: 'on', ...noFade },
    },
  ],
  [
    'air purifiers is off if one of them is off',
    {
      productId: ProductIds.AIR_PUVRA,
      first: { status: 'on' },
      second: { status: 'off' },
      away: { status: 'on' },
      isOn: false,
      sent: { status: 'on' },
    },
  ],
  [
    'vacuums is on if none of them has stopped',
    {
      productId: ProductIds.ZR2,
      first: { cleaning: 'on' },
      second: {},
      away: { cleaning: 'off' },
      isOn: true,
      sent: { cleaning: 'off' },
    },
  ],
])('a group of %s', async (_, { productId, first, second, away, isOn, sent }) => {
  const home = openTestControls();
  home.addDevice('first', first, { productId });
  home.addDevice('second', second, { productId });
  home.addDevice('away', away, { productId });
  home.connect('away', { status: 'offline' });
  home.addGroup('group', ['first', 'second', 'away']);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);

  const button = page.getByRole('switch');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
  await button.click();

  const message = { type: 'request', ...sent };
  expect(home.takeSent()).toEqual([
    ['first', message, expect.anything()],
    ['second', message, expect.anything()],
  ]);
});
