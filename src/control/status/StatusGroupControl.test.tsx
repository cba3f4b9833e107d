import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

const VACUUM = ProductIds.ZR2;
/** The fade times of the group, which only lights get. */
const NO_FADE = { in: 0, out: 0 };

interface Case {
  productId: string;
  reported: { first: DeviceState; second: DeviceState; outOfReach: DeviceState };
  groupStatus: 'on' | 'off';
  /** What a press on the group's button sends to each device within reach. */
  sent: DeviceState;
}

// Each group also has a device that has reported nothing. It doesn't count for the status, but is switched.
describe.each<[string, Case]>([
  // A group of lights is on if any of them is on.
  [
    'a group of lamps of which only one is on',
    {
      productId: ProductIds.E27,
      reported: { first: { status: 'off' }, second: { status: 'on' }, outOfReach: { status: 'off' } },
      groupStatus: 'on',
      sent: { status: 'off', temp_fade: NO_FADE },
    },
  ],
  [
    'a group of LED shields in which the only one that is on is out of reach',
    {
      productId: ProductIds.VANTERI_BLACK_SHIELD,
      reported: { first: { status: 'off' }, second: { status: 'off' }, outOfReach: { status: 'on' } },
      groupStatus: 'off',
      sent: { status: 'on', temp_fade: NO_FADE },
    },
  ],
  // A group of appliances is off if any of them is off.
  [
    'a group of air purifiers of which only one is off',
    {
      productId: ProductIds.AIR_PUVRA,
      reported: { first: { status: 'on' }, second: { status: 'off' }, outOfReach: { status: 'on' } },
      groupStatus: 'off',
      sent: { status: 'on' },
    },
  ],
  [
    'a group of vacuums in which the only one that is off is out of reach',
    {
      productId: VACUUM,
      reported: { first: { cleaning: 'on' }, second: { cleaning: 'on' }, outOfReach: { cleaning: 'off' } },
      groupStatus: 'on',
      sent: { cleaning: 'off' },
    },
  ],
])('%s', (_, { productId, reported, groupStatus, sent }) => {
  const button = page.getByRole('switch');
  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
    home.addDevice('first', reported.first, { productId });
    home.addDevice('second', reported.second, { productId });
    home.addDevice('out of reach', reported.outOfReach, { productId });
    home.connect('out of reach', { status: 'offline' });
    home.addDevice('without reports', {}, { productId });
    home.addGroup('group', ['first', 'second', 'out of reach', 'without reports']);
    const SOME_ARE_OUT_OF_REACH = 'connected_with_warning';
    home.show(<StatusGroupControl entityId="group" connectionStatus={SOME_ARE_OUT_OF_REACH} />);
  });

  it(`is shown as ${groupStatus}`, async () => {
    await expect.element(button).toHaveAttribute('aria-checked', String(groupStatus === 'on'));
  });

  it('is switched to the opposite by a press on its button', async () => {
    await button.click();
    expect(home.takeChanges()).toEqual([
      { to: 'first', ...sent },
      { to: 'second', ...sent },
      { to: 'without reports', ...sent },
    ]);
  });
});
