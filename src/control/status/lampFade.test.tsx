/*
 * Presses the button of a single lamp and checks the message that this sends. Each case sets the
 * fade times stored in the app and those reported by the lamp. A time may be sent only if the
 * firmware can fade and the app has a time for that direction that differs from the lamp's. The
 * last test presses nothing: it renders three lamps without stored times, and checks that their
 * reports reach the store with a single notification.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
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

/**
 * Either time may be missing, which isn't the same as 0: a stored 0 is still sent to a lamp that
 * reports another time, but a missing one never is.
 */
interface FadeTimes {
  /** The fade times that the user has set in the app. */
  inApp?: Partial<FadeSetting>;
  /** The fade times that the lamp has reported. */
  onLamp?: Partial<FadeSetting>;
}

interface Lamp extends FadeTimes {
  status: 'on' | 'off';
  /** By default, a version that can fade. */
  firmwareVersion?: string;
}

async function pressButtonOf({ status, inApp, onLamp, firmwareVersion = 'V1.1.1.104' }: Lamp): Promise<void> {
  // The cast lets a case give the app only one of the two times.
  home.addDevice('lamp', { status, fade: onLamp }, { firmwareVersion, fade: inApp as FadeSetting });
  home.show(
    <StatusControl localDeviceId="lamp" productId={ProductIds.E27_RGB} connectionStatus="connected" />,
  );
  await page.getByRole('switch').click();
}

describe('a lamp that is switched on', () => {
  const fadeIn = { in: 2000, out: 0 };

  // Only `in` counts when switching on. With 2000 in the app and 0 on the lamp, 2000 is sent. With
  // 2000 on both sides, the message has no fade time.
  it.each<[string, FadeTimes & { sent: DeviceState }]>([
    ['gets the fade-in time from the app', { inApp: fadeIn, sent: { status: 'on', fade: { in: 2000 } } }],
    [
      'gets the fade-in time from the app in place of its own',
      { inApp: fadeIn, onLamp: { in: 0 }, sent: { status: 'on', fade: { in: 2000 } } },
    ],
    [
      'doesn’t get a fade-in time that it already has',
      { inApp: fadeIn, onLamp: fadeIn, sent: { status: 'on' } },
    ],
    [
      'keeps its own fade-in time if the app has none',
      { onLamp: { in: 2000, out: 2000 }, sent: { status: 'on' } },
    ],
  ])('%s', async (_, { sent, ...fadeTimes }) => {
    await pressButtonOf({ status: 'off', ...fadeTimes });

    // The whole list is compared, so a second message or an unexpected fade time fails the test.
    expect(home.takeSent()).toEqual([{ to: 'lamp', ...sent }]);
  });

  it('gets no fade-in time if its firmware can’t fade', async () => {
    await pressButtonOf({ status: 'off', inApp: fadeIn, firmwareVersion: 'V1.0.0.0' });

    expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'on' }]);
  });
});

describe('a lamp that is switched off', () => {
  // Only `out` counts here. The app's 500 differs from the lamp's 0, so it is sent. In the second
  // case the differing `in` must not be sent in its place.
  it.each<[string, FadeTimes & { sent: DeviceState }]>([
    [
      'gets the fade-out time from the app in place of its own',
      {
        inApp: { in: 2000, out: 500 },
        onLamp: { in: 0, out: 0 },
        sent: { status: 'off', fade: { out: 500 } },
      },
    ],
    [
      'keeps its own fade-out time if the app has only a fade-in time',
      { inApp: { in: 2000 }, onLamp: { in: 0, out: 0 }, sent: { status: 'off' } },
    ],
    [
      'gets no fade-out time if neither the app nor the lamp has one',
      { onLamp: { in: 2000 }, sent: { status: 'off' } },
    ],
  ])('%s', async (_, { sent, ...fadeTimes }) => {
    await pressButtonOf({ status: 'on', ...fadeTimes });

    expect(home.takeSent()).toEqual([{ to: 'lamp', ...sent }]);
  });
});

// If the user has set no fade times for a lamp, the app stores those that the lamp reports.
it('the fade times that several lamps report are stored together, so that lists render only once', async () => {
  const fade = { in: 500, out: 200 };
  const lamps = ['first', 'second', 'third'];
  // These lamps have no stored times and report both `in` and `out`, which useFadeEffect requires
  // before it stores them.
  for (const lamp of lamps) home.addDevice(lamp, { fade });
  const onStoreChange = vi.fn();
  // Subscribing after the lamps are added keeps the setup out of the count.
  home.store.subscribe(onStoreChange);

  home.show(
    lamps.map((lamp) => <StatusControl key={lamp} localDeviceId={lamp} productId={ProductIds.E27} />),
  );

  const getStored = () => lamps.map((lamp) => home.store.getState().devices[lamp]?.fade);
  await expect.poll(getStored).toEqual([fade, fade, fade]);
  await expect.poll(() => onStoreChange).toHaveBeenCalledOnce(); // The store notifies its listeners a moment later.
});
