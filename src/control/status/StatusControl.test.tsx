import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { Connection } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

const {
  E27: LAMP,
  VANTERI_BLACK_SHIELD: SHIELD,
  PET_WATER_FOUNTAIN: FOUNTAIN,
  ZR2: VACUUM,
  AIR_PUVRA: PURIFIER,
} = ProductIds;
const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

interface SwitchedDevice {
  product: string;
  /** By default, the purifier's fan is switched. */
  deviceType?: 'light';
  before: DeviceState;
  sent: DeviceState;
}

it.each<[string, SwitchedDevice]>([
  ['a lamp on', { product: LAMP, before: {}, sent: { status: 'on' } }],
  ['a lamp off', { product: LAMP, before: { status: 'on' }, sent: { status: 'off' } }],
  ['a shield off', { product: SHIELD, before: { status: 'on' }, sent: { status: 'off' } }],
  ['a fountain on', { product: FOUNTAIN, before: {}, sent: { status: 'on' } }],
  ['a vacuum off', { product: VACUUM, before: { cleaning: 'on' }, sent: { cleaning: 'off' } }],
  [
    'an air purifier off, whose fan will start at the middle level next time',
    { product: PURIFIER, before: { status: 'on' }, sent: { status: 'off', p_level: 2, run_mode: 0 } },
  ],
  [
    'the light of an air purifier on, and leaves its fan as it is',
    // `les` is the light.
    { product: PURIFIER, deviceType: 'light', before: { status: 'on', les: 'off' }, sent: { les: 'on' } },
  ],
])('the button switches %s', async (_, { product, deviceType, before, sent }) => {
  home.addDevice('device', before, { productId: product });
  home.show(
    <StatusControl
      localDeviceId="device"
      productId={product}
      deviceType={deviceType}
      connectionStatus="connected"
    />,
  );

  await button.click();

  expect(home.takeSent()).toEqual([{ to: 'device', ...sent }]);
});

describe('a lamp that was last on', () => {
  const showLamp = (connectionStatus: Connection['status']) => {
    home.addDevice('lamp', { status: 'on' }, { productId: LAMP });
    home.show(<StatusControl localDeviceId="lamp" productId={LAMP} connectionStatus={connectionStatus} />);
  };

  it('is shown as on while it is connected', async () => {
    showLamp('connected');
    await expect.element(button).toBeChecked();
  });

  it.each(['offline', 'unreachable', 'connecting'] as const)(
    'is shown as off and can’t be switched while it is %s',
    async (connectionStatus) => {
      showLamp(connectionStatus);
      await expect.element(button).toHaveAttribute('aria-checked', 'false');
      await button.click({ force: true }); // without waiting until the button is enabled
      expect(home.takeSent()).toEqual([]);
    },
  );
});
