import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import type { FadeSetting } from '#/devices/devicesSlice';
import { openTestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

const button = page.getByRole('switch');
const MIDDLE_FAN_LEVEL = { p_level: 2, run_mode: 0 };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

/** Presses the button, even if it is disabled. */
const press = () => button.click({ force: true });

it.each<[string, { productId: string; state: DeviceState; sent: DeviceState }]>([
  ['a lamp on', { productId: ProductIds.E27, state: {}, sent: { status: 'on' } }],
  ['a lamp off', { productId: ProductIds.E27, state: { status: 'on' }, sent: { status: 'off' } }],
  [
    'a shield off',
    { productId: ProductIds.VANTERI_BLACK_SHIELD, state: { status: 'on' }, sent: { status: 'off' } },
  ],
  ['a fountain on', { productId: ProductIds.PET_WATER_FOUNTAIN, state: {}, sent: { status: 'on' } }],
  [
    'an air purifier off, and lets it start at its middle fan level next time',
    {
      productId: ProductIds.AIR_PUVRA,
      state: { status: 'on' },
      sent: { status: 'off', ...MIDDLE_FAN_LEVEL },
    },
  ],
  ['a vacuum off', { productId: ProductIds.ZR2, state: { cleaning: 'on' }, sent: { cleaning: 'off' } }],
])('the button switches %s', async (_, { productId, state, sent }) => {
  home.addDevice('device', state, { productId });
  home.show(<StatusControl localDeviceId="device" productId={productId} connectionStatus="connected" />);
  await press();
  expect(home.takeChanges()).toEqual([{ to: 'device', ...sent }]);
});

it('the button for an air purifier’s light leaves the fan alone', async () => {
  const productId = ProductIds.AIR_PUVRA;
  home.addDevice('purifier', { status: 'on', les: 'off' }, { productId }); // `les` is the light
  home.show(
    <StatusControl
      localDeviceId="purifier"
      productId={productId}
      deviceType="light"
      connectionStatus="connected"
    />,
  );
  await press();
  expect(home.takeChanges()).toEqual([{ to: 'purifier', les: 'on' }]); // only the light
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
    await press();
    expect(home.takeChanges()).toEqual([{ to: 'lamp', status: 'off' }]);
  });

  it.each(['offline', 'unreachable', 'connecting'] as const)(
    'is shown as off and can’t be switched while it is %s',
    async (connectionStatus) => {
      showLamp(connectionStatus);
      await expect.element(button).toHaveAttribute('aria-checked', 'false');
      await press();
      expect(home.takeChanges()).toEqual([]);
    },
  );
});

// A lamp fades in and out. The user sets both times in the app, in milliseconds. The lamp gets the first one when it is
// switched on, and the second one when it is switched off.
describe('when a lamp is switched,', () => {
  interface Case {
    /** The lamp's status before the press. */
    before: 'on' | 'off';
    /** The times that the user has set. */
    setByUser?: Partial<FadeSetting>;
    /** The times that the lamp has reported. */
    onLamp?: Partial<FadeSetting>;
    sent: DeviceState;
  }

  async function expectSent(
    { before, setByUser, onLamp, sent }: Case,
    { firmwareVersion } = { firmwareVersion: 'V1.1.1.104' },
  ) {
    const record = { firmwareVersion, fade: setByUser as FadeSetting };
    home.addDevice('lamp', { status: before, fade: onLamp }, record);
    home.show(
      <StatusControl localDeviceId="lamp" productId={ProductIds.E27_RGB} connectionStatus="connected" />,
    );
    await press();
    expect(home.takeChanges()).toEqual([{ to: 'lamp', ...sent }]);
  }

  it.each<[string, Case]>([
    [
      'has none yet',
      { before: 'off', setByUser: { in: 2000, out: 0 }, sent: { status: 'on', fade: { in: 2000 } } },
    ],
    [
      'has another one for switching on',
      {
        before: 'off',
        setByUser: { in: 2000, out: 0 },
        onLamp: { in: 0 },
        sent: { status: 'on', fade: { in: 2000 } },
      },
    ],
    [
      'has another one for switching off',
      {
        before: 'on',
        setByUser: { in: 2000, out: 500 },
        onLamp: { in: 0, out: 0 },
        sent: { status: 'off', fade: { out: 500 } },
      },
    ],
  ])('it gets the user’s fade time if it %s', (_, lamp) => expectSent(lamp));

  it('it gets no fade time that it already has', () =>
    expectSent({
      before: 'off',
      setByUser: { in: 2000, out: 0 },
      onLamp: { in: 2000, out: 0 },
      sent: { status: 'on' },
    }));

  it('it gets no fade time if its firmware can’t fade', () =>
    expectSent(
      { before: 'off', setByUser: { in: 2000, out: 0 }, sent: { status: 'on' } },
      { firmwareVersion: 'V1.0.0.0' },
    ));

  it.each<[string, Case]>([
    [
      'only the one for switching on',
      { before: 'on', setByUser: { in: 2000 }, onLamp: { in: 0, out: 0 }, sent: { status: 'off' } },
    ],
    [
      'none, and the lamp has two from an earlier account',
      { before: 'off', onLamp: { in: 2000, out: 2000 }, sent: { status: 'on' } },
    ],
    [
      'none, and the lamp has one from an earlier account',
      { before: 'on', onLamp: { in: 2000 }, sent: { status: 'off' } },
    ],
  ])('it gets no fade time if the user has set %s', (_, lamp) => expectSent(lamp));
});

// If the user has set no fade times for a lamp, the app stores those that the lamp reports.
it('the fade times that several lamps report are stored together, so that lists render only once', async () => {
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
