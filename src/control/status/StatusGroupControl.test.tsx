import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, AIR_PUVRA: PURIFIER, ZR2: VACUUM } = ProductIds;
const temp_fade = { in: 0, out: 0 }; // the fade times of the group, which only lights get

interface SwitchedGroup {
  productId: string;
  /** What each device has reported. */
  devices: Record<string, DeviceState>;
  /** The device that is out of reach, if any. */
  offline?: string;
  isOn: boolean;
  sent: object[];
}

it.each<[string, SwitchedGroup]>([
  [
    'lamps is on if any lamp is on, so its button switches all lamps off',
    {
      productId: LAMP,
      devices: { first: { status: 'off' }, second: { status: 'on' } },
      isOn: true,
      sent: [
        { to: 'first', status: 'off', temp_fade },
        { to: 'second', status: 'off', temp_fade },
      ],
    },
  ],
  [
    'LED shields is off if the only one that is on is out of reach',
    {
      productId: SHIELD,
      devices: { near: { status: 'off' }, away: { status: 'on' } },
      offline: 'away',
      isOn: false,
      sent: [{ to: 'near', status: 'on', temp_fade }],
    },
  ],
  [
    'lamps also switches a lamp that has reported nothing',
    {
      productId: LAMP,
      devices: { lamp: { status: 'off' }, silent: {} },
      isOn: false,
      sent: [
        { to: 'lamp', status: 'on', temp_fade },
        { to: 'silent', status: 'on', temp_fade },
      ],
    },
  ],
  [
    'air purifiers is off if any purifier is off, so its button switches all purifiers on',
    {
      productId: PURIFIER,
      devices: { first: { status: 'on' }, second: { status: 'off' } },
      isOn: false,
      sent: [
        { to: 'first', status: 'on' },
        { to: 'second', status: 'on' },
      ],
    },
  ],
  [
    'vacuums is on if the only one that is off is out of reach',
    {
      productId: VACUUM,
      devices: { near: { cleaning: 'on' }, away: { cleaning: 'off' } },
      offline: 'away',
      isOn: true,
      sent: [{ to: 'near', cleaning: 'off' }],
    },
  ],
  [
    'air purifiers also switches a purifier that has reported nothing',
    {
      productId: PURIFIER,
      devices: { purifier: { status: 'on' }, silent: {} },
      isOn: true,
      sent: [
        { to: 'purifier', status: 'off' },
        { to: 'silent', status: 'off' },
      ],
    },
  ],
])('a group of %s', async (_, { productId, devices, offline, isOn, sent }) => {
  const home = openTestControls();
  for (const [id, state] of Object.entries(devices)) home.addDevice(id, state, { productId });
  if (offline) home.setConnection(offline, { status: 'offline' });
  home.addGroup('group', Object.keys(devices));
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);

  const button = page.getByRole('switch');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
  await button.click();

  expect(home.takeSent()).toEqual(sent);
});
