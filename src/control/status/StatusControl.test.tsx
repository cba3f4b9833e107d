import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import type { FadeSetting } from '#/devices/devicesSlice';
import { openTestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

const button = page.getByRole('switch');

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

/** Presses the button, even if it is disabled, and returns the messages that the device gets. */
async function press(): Promise<DeviceState[]> {
  await button.click({ force: true });
  return home.takeSent().map(([, { type: _, ...message }]) => message as DeviceState);
}

it.each<[string, { productId: string; state: DeviceState; sent: DeviceState }]>([
  ['a lamp on', { productId: ProductIds.E27, state: {}, sent: { status: 'on' } }],
  ['a lamp off', { productId: ProductIds.E27, state: { status: 'on' }, sent: { status: 'off' } }],
  [
    'a shield off',
    { productId: ProductIds.VANTERI_BLACK_SHIELD, state: { status: 'on' }, sent: { status: 'off' } },
  ],
  ['a fountain on', { productId: ProductIds.PET_WATER_FOUNTAIN, state: {}, sent: { status: 'on' } }],
  [
    'an air purifier off, which will start at the middle level next time',
    {
      productId: ProductIds.AIR_PUVRA,
      state: { status: 'on' },
      sent: { status: 'off', p_level: 2, run_mode: 0 },
    },
  ],
  ['a vacuum off', { productId: ProductIds.ZR2, state: { cleaning: 'on' }, sent: { cleaning: 'off' } }],
])('the button switches %s', async (_, { productId, state, sent }) => {
  home.addDevice('device', state, { productId });
  home.show(<StatusControl localDeviceId="device" productId={productId} connectionStatus="connected" />);
  expect(await press()).toEqual([sent]);
});

it('the button for an air purifier’s light leaves the fan alone', async () => {
  const productId = ProductIds.AIR_PUVRA;
  home.addDevice('purifier', { status: 'on', les: 'off' }, { productId });
  home.show(
    <StatusControl
      localDeviceId="purifier"
      productId={productId}
      deviceType="light"
      connectionStatus="connected"
    />,
  );
  expect(await press()).toEqual([{ les: 'on' }]);
});

describe('a lamp that was last on', () => {
  const showLamp = (connectionStatus: ConnectionStatus) => {
    home.addDevice('lamp', { status: 'on' });
    const productId = ProductIds.E27_RGB;
    home.show(<StatusControl localDeviceId="lamp" {...{ productId, connectionStatus }} />);
  };

  it('is shown as on while it is connected', async () => {
    showLamp('connected');
    await expect.element(button).toHaveAttribute('aria-checked', 'true');
    expect(await press()).toEqual([{ status: 'off' }]);
  });

  it.each(['offline', 'unreachable', 'connecting'] as const)(
    'is shown as off and can’t be switched while it is %s',
    async (connectionStatus) => {
      showLamp(connectionStatus);
      await expect.element(button).toHaveAttribute('aria-checked', 'false');
      expect(await press()).toEqual([]);
    },
  );
});

describe('the fade times in a lamp’s record', () => {
  interface Case {
    /** The lamp's status before the press. */
    status: 'on' | 'off';
    /** In the lamp's record, in milliseconds. */
    stored?: Partial<FadeSetting>;
    /** By the lamp itself. */
    reported?: Partial<FadeSetting>;
    sent: DeviceState;
  }

  async function expectSent({ status, stored, reported, sent }: Case, firmwareVersion = 'V1.1.1.104') {
    home.addDevice('lamp', { status, fade: reported }, { firmwareVersion, fade: stored as FadeSetting });
    home.show(
      <StatusControl localDeviceId="lamp" productId={ProductIds.E27_RGB} connectionStatus="connected" />,
    );
    expect(await press()).toEqual([sent]);
  }

  it.each<[string, Case]>([
    [
      'the lamp has none',
      { status: 'off', stored: { in: 2000, out: 0 }, sent: { status: 'on', fade: { in: 2000 } } },
    ],
    [
      'the lamp has another one for switching on',
      {
        status: 'off',
        stored: { in: 2000, out: 0 },
        reported: { in: 0 },
        sent: { status: 'on', fade: { in: 2000 } },
      },
    ],
    [
      'the lamp has another one for switching off',
      {
        status: 'on',
        stored: { in: 2000, out: 500 },
        reported: { in: 0, out: 0 },
        sent: { status: 'off', fade: { out: 500 } },
      },
    ],
  ])('are sent if %s', (_, lamp) => expectSent(lamp));

  it.each<[string, Case]>([
    [
      'the lamp has the same',
      {
        status: 'off',
        stored: { in: 2000, out: 0 },
        reported: { in: 2000, out: 0 },
        sent: { status: 'on' },
      },
    ],
    [
      'there is none for switching off',
      { status: 'on', stored: { in: 2000 }, reported: { in: 0, out: 0 }, sent: { status: 'off' } },
    ],
    [
      'the lamp got its own before it was in this account',
      { status: 'off', reported: { in: 2000, out: 2000 }, sent: { status: 'on' } },
    ],
    [
      'the lamp has only one, from before it was in this account',
      { status: 'on', reported: { in: 2000 }, sent: { status: 'off' } },
    ],
  ])('are not sent if %s', (_, lamp) => expectSent(lamp));

  it('are not sent if the lamp’s firmware can’t fade', () =>
    expectSent({ status: 'off', stored: { in: 2000, out: 0 }, sent: { status: 'on' } }, 'V1.0.0.0'));
});

it('the first fade times that lamps report are stored together, after the render', async () => {
  const fade = { in: 500, out: 200 };
  const lamps = ['first', 'second', 'third'];
  for (const lamp of lamps) home.addDevice(lamp, { fade });
  const onStoreChange = vi.fn();
  home.store.subscribe(onStoreChange);

  home.show(
    lamps.map((lamp) => <StatusControl key={lamp} localDeviceId={lamp} productId={ProductIds.E27} />),
  );

  const getStored = () => lamps.map((lamp) => home.store.getState().devices[lamp]?.fade);
  await expect.poll(getStored).toEqual([fade, fade, fade]);
  await expect.poll(() => onStoreChange.mock.calls).toHaveLength(1);
});
