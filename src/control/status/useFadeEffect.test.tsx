import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import type { FadeSetting } from '#/devices/devicesSlice';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

// Lamps fade in and out. Users set both times in the app, in milliseconds, and lamps store them.

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

interface SwitchedLamp {
  before: 'on' | 'off';
  /** The fade times that the user has set in the app. */
  inApp?: Partial<FadeSetting>;
  /** The fade times that the lamp has reported. */
  onLamp?: Partial<FadeSetting>;
  /** By default, a version that can fade. */
  firmwareVersion?: string;
  sent: DeviceState;
}

const SLOW = { in: 2000, out: 500 };
const AT_ONCE = { in: 0, out: 0 };

it.each<[string, SwitchedLamp]>([
  [
    'on gets the fade-in time from the app',
    { before: 'off', inApp: SLOW, sent: { status: 'on', fade: { in: 2000 } } },
  ],
  [
    'on gets the fade-in time from the app in place of its own',
    { before: 'off', inApp: SLOW, onLamp: AT_ONCE, sent: { status: 'on', fade: { in: 2000 } } },
  ],
  [
    'on doesn’t get a fade-in time that it already has',
    { before: 'off', inApp: SLOW, onLamp: SLOW, sent: { status: 'on' } },
  ],
  [
    'on keeps its own fade-in time if the app has none',
    { before: 'off', onLamp: SLOW, sent: { status: 'on' } },
  ],
  [
    'on gets no fade-in time if its firmware can’t fade',
    { before: 'off', inApp: SLOW, firmwareVersion: 'V1.0.0.0', sent: { status: 'on' } },
  ],
  [
    'off gets the fade-out time from the app in place of its own',
    { before: 'on', inApp: SLOW, onLamp: AT_ONCE, sent: { status: 'off', fade: { out: 500 } } },
  ],
  [
    'off keeps its own fade-out time if the app has only a fade-in time',
    { before: 'on', inApp: { in: 2000 }, onLamp: AT_ONCE, sent: { status: 'off' } },
  ],
  [
    'off gets no fade-out time if neither the app nor the lamp has one',
    { before: 'on', onLamp: { in: 2000 }, sent: { status: 'off' } },
  ],
])(
  'a lamp that is switched %s',
  async (_, { before, inApp, onLamp, firmwareVersion = 'V1.1.1.104', sent }) => {
    home.addDevice('lamp', { status: before, fade: onLamp }, { firmwareVersion, fade: inApp as FadeSetting });
    home.show(
      <StatusControl localDeviceId="lamp" productId={ProductIds.E27_RGB} connectionStatus="connected" />,
    );

    await page.getByRole('switch').click();

    expect(home.takeSent()).toEqual([{ to: 'lamp', ...sent }]);
  },
);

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
  await expect.poll(() => onStoreChange).toHaveBeenCalled(); // The store notifies its listeners with the next frame.
  await new Promise(requestAnimationFrame); // A second notification would arrive by now.
  expect(onStoreChange).toHaveBeenCalledOnce();
});
