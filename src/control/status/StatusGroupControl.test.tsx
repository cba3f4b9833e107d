import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, AIR_PUVRA: PURIFIER, ZR2: VACUUM } = ProductIds;
const temp_fade = { in: 0, out: 0 }; // the fade times of the group, which only lights get

/** Shows whether the group is on, and switches all its devices. */
const button = page.getByRole('switch');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

function showGroupButton(...devices: string[]): void {
  home.addGroup('group', devices);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

interface SwitchedGroup {
  productId: string;
  /** What the two devices have reported. */
  first: DeviceState;
  second: DeviceState;
  isOn: boolean;
  /** What both devices get. */
  sent: DeviceState;
}

it.each<[string, SwitchedGroup]>([
  [
    'lamps off if any lamp is on',
    {
      productId: LAMP,
      first: { status: 'off' },
      second: { status: 'on' },
      isOn: true,
      sent: { status: 'off', temp_fade },
    },
  ],
  [
    'lamps on, even one that has reported nothing',
    { productId: LAMP, first: { status: 'off' }, second: {}, isOn: false, sent: { status: 'on', temp_fade } },
  ],
  [
    'air purifiers on if any purifier is off',
    {
      productId: PURIFIER,
      first: { status: 'on' },
      second: { status: 'off' },
      isOn: false,
      sent: { status: 'on' },
    },
  ],
  [
    'air purifiers off, even one that has reported nothing',
    { productId: PURIFIER, first: { status: 'on' }, second: {}, isOn: true, sent: { status: 'off' } },
  ],
])('the button of a group switches all %s', async (_, { productId, first, second, isOn, sent }) => {
  home.addDevice('first', first, { productId });
  home.addDevice('second', second, { productId });
  showGroupButton('first', 'second');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));

  await button.click();

  expect(home.takeSent()).toEqual([
    { to: 'first', ...sent },
    { to: 'second', ...sent },
  ]);
});

describe('a device out of reach doesn’t count, and gets no command:', () => {
  it('a group of LED shields is off if the only shield that is on is away', async () => {
    home.addDevice('near', { status: 'off' }, { productId: SHIELD });
    home.addDevice('away', { status: 'on' }, { productId: SHIELD });
    home.setConnection('away', { status: 'offline' });
    showGroupButton('near', 'away');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'near', status: 'on', temp_fade }]);
  });

  it('a group of vacuums is on if the only vacuum that is off is away', async () => {
    home.addDevice('near', { cleaning: 'on' }, { productId: VACUUM });
    home.addDevice('away', { cleaning: 'off' }, { productId: VACUUM });
    home.setConnection('away', { status: 'offline' });
    showGroupButton('near', 'away');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'near', cleaning: 'off' }]);
  });
});
