import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

interface Case {
  productId: string;
  /** What the two devices within reach have reported. */
  states: [DeviceState, DeviceState];
  /** What a third device has reported, which is out of reach now and doesn't count any more. */
  stateOutOfReach?: DeviceState;
  isOn: boolean;
  /** What a press on the group's button sends to the devices within reach. */
  sent: DeviceState;
}

/** Lights change at once, because the group has no fade times. */
const WITHOUT_FADE = { temp_fade: { in: 0, out: 0 } };
const HAS_REPORTED_NOTHING = {};
const VACUUM = ProductIds.ZR2;

// A group of lights is on if any of them is on. A group of appliances is off if any of them is off. The button switches
// all devices within reach to the opposite. Devices out of reach don't count. Only lights can fade.
it.each<[string, Case]>([
  [
    'a group of lamps is on if one of them is on',
    {
      productId: ProductIds.E27,
      states: [{ status: 'off' }, { status: 'on' }],
      isOn: true,
      sent: { status: 'off', ...WITHOUT_FADE },
    },
  ],
  [
    'a group of shields is off if none within reach reports that it is on',
    {
      productId: ProductIds.VANTERI_BLACK_SHIELD,
      states: [{ status: 'off' }, HAS_REPORTED_NOTHING],
      stateOutOfReach: { status: 'on' },
      isOn: false,
      sent: { status: 'on', ...WITHOUT_FADE },
    },
  ],
  [
    'a group of air purifiers is off if one of them is off',
    {
      productId: ProductIds.AIR_PUVRA,
      states: [{ status: 'on' }, { status: 'off' }],
      isOn: false,
      sent: { status: 'on' },
    },
  ],
  [
    'a group of vacuums is on if none within reach reports that it is off',
    {
      productId: VACUUM,
      states: [{ cleaning: 'on' }, HAS_REPORTED_NOTHING],
      stateOutOfReach: { cleaning: 'off' },
      isOn: true,
      sent: { cleaning: 'off' },
    },
  ],
])('%s', async (_, { productId, states: [first, second], stateOutOfReach, isOn, sent }) => {
  const home = openTestControls();
  home.addDevice('first', first, { productId });
  home.addDevice('second', second, { productId });
  home.addDevice('away', stateOutOfReach ?? HAS_REPORTED_NOTHING, { productId });
  home.connect('away', { status: 'offline' });
  home.addGroup('group', ['first', 'second', 'away']);
  // This status means that some devices are out of reach.
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);

  const button = page.getByRole('switch');
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
  await button.click();

  expect(home.takeChanges()).toEqual([
    { to: 'first', ...sent },
    { to: 'second', ...sent },
  ]);
});
