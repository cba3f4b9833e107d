import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import type { FadeSetting } from '#/devices/devicesSlice';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

// Lamps fade in and out. Users set both times in the app, in milliseconds, and lamps store them.

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

const SLOW = { in: 2000, out: 500 };
const AT_ONCE = { in: 0, out: 0 };

interface FadingLamp {
  /** The fade times that the user has set in the app. */
  inApp?: Partial<FadeSetting>;
  /** The fade times that the lamp has reported. */
  onLamp?: Partial<FadeSetting>;
  /** By default, a version that can fade. */
  firmwareVersion?: string;
  /** The fade time that is sent with the new status, if any. */
  sent?: Partial<FadeSetting>;
}

/** Presses the power button of a lamp that has this status. */
async function pressButton(status: 'on' | 'off', lamp: FadingLamp): Promise<void> {
  const { inApp, onLamp, firmwareVersion = 'V1.1.1.104' } = lamp;
  home.addDevice('lamp', { status, fade: onLamp }, { firmwareVersion, fade: inApp as FadeSetting });
  home.show(
    <StatusControl localDeviceId="lamp" productId={ProductIds.E27_RGB} connectionStatus="connected" />,
  );
  await page.getByRole('switch').click();
}

it.each<[string, FadingLamp]>([
  ['gets the app’s fade time', { inApp: SLOW, sent: { in: 2000 } }],
  ['gets the app’s fade time in place of its own', { inApp: SLOW, onLamp: AT_ONCE, sent: { in: 2000 } }],
  ['gets no fade time that it already has', { inApp: SLOW, onLamp: SLOW }],
  ['keeps its own fade time if the app has none', { onLamp: SLOW }],
  ['gets no fade time if it can’t fade', { inApp: SLOW, firmwareVersion: 'V1.0.0.0' }],
])('a lamp that is switched on %s', async (_, lamp) => {
  await pressButton('off', lamp);
  expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'on', fade: lamp.sent }]);
});

it.each<[string, FadingLamp]>([
  ['gets the app’s fade time in place of its own', { inApp: SLOW, onLamp: AT_ONCE, sent: { out: 500 } }],
  ['doesn’t get the fade time for switching on', { inApp: { in: 2000 }, onLamp: AT_ONCE }],
  ['gets no fade time if neither the app nor the lamp has one', { onLamp: { in: 2000 } }],
])('a lamp that is switched off %s', async (_, lamp) => {
  await pressButton('on', lamp);
  expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'off', fade: lamp.sent }]);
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
  await expect.poll(() => onStoreChange).toHaveBeenCalled(); // The store notifies its listeners with the next frame.
  await new Promise(requestAnimationFrame); // A second notification would arrive by now.
  expect(onStoreChange).toHaveBeenCalledOnce();
});
