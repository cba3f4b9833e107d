/*
 * Checks the rules of useFadeEffect through a rendered button. Most tests add one device called
 * 'lamp' with stored and reported fade times, press its button, and compare the message sent. The
 * last one renders several lamps without a press, and counts how often the store notifies its
 * listeners.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import type { FadeSetting } from '#/devices/devicesSlice';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';

// Lamps fade in and out. Users set both times in the app, in milliseconds, and lamps store them.

const SLOW = { in: 2000, out: 500 };
/**
 * Zero is a time like any other, so a lamp that reports it still lacks the times of SLOW.
 */
const AT_ONCE = { in: 0, out: 0 };
const CAN_FADE = 'V1.1.1.104'; // a firmware version

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

/**
 * The device 'lamp' must have been added before, as this only renders its button and presses it.
 */
async function pressButton(): Promise<void> {
  home.show(<StatusControl localDeviceId="lamp" productId={ProductIds.E27} connectionStatus="connected" />);
  await page.getByRole('switch').click();
}

it.each([
  ['gets the app’s fade time', { inApp: SLOW, onLamp: undefined, sent: { in: 2000 } }],
  ['gets the app’s fade time in place of its own one', { inApp: SLOW, onLamp: AT_ONCE, sent: { in: 2000 } }],
  ['gets no fade time that it already has', { inApp: SLOW, onLamp: SLOW, sent: undefined }],
  ['keeps its fade time if the app has none', { inApp: undefined, onLamp: { in: 2000 }, sent: undefined }],
])('a lamp that is switched on %s', async (_, { inApp, onLamp, sent }) => {
  home.addDevice('lamp', { status: 'off', fade: onLamp }, { firmwareVersion: CAN_FADE, fade: inApp });
  await pressButton();
  // toEqual treats `fade: undefined` like a missing field, so rows without a sent time expect a
  // message that has only the status.
  expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'on', fade: sent }]);
});

it('a lamp that is switched off gets the app’s time for fading out', async () => {
  home.addDevice('lamp', { status: 'on', fade: AT_ONCE }, { firmwareVersion: CAN_FADE, fade: SLOW });
  await pressButton();
  expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'off', fade: { out: 500 } }]);
});

it('a lamp that is switched off keeps its time for fading out if the app only has one for fading in', async () => {
  // The cast allows `out` to be missing. There is then no time to send when switching off, and the
  // stored `in` must not take its place.
  const onlyIn = { in: 2000 } as FadeSetting;
  home.addDevice('lamp', { status: 'on', fade: AT_ONCE }, { firmwareVersion: CAN_FADE, fade: onlyIn });
  await pressButton();
  expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'off' }]);
});

it('a lamp whose firmware can’t fade gets no fade time', async () => {
  // The lamp has reported no times, so the 2000 of SLOW would be sent if its firmware could fade.
  home.addDevice('lamp', { status: 'off' }, { firmwareVersion: 'V1.0.0.0', fade: SLOW });
  await pressButton();
  expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'on' }]);
});

// If the user has set no fade times for a lamp, the app stores those that the lamp reports.
it('the fade times that several lamps report are stored together, so that lists render only once', async () => {
  const fade = { in: 500, out: 200 };
  const lamps = ['first', 'second', 'third'];
  // No times are stored for these lamps, and both are reported, so each lamp's effect dispatches
  // an update of its own.
  for (const lamp of lamps) home.addDevice(lamp, { fade });
  const onStoreChange = vi.fn();
  home.store.subscribe(onStoreChange);

  home.show(
    lamps.map((lamp) => <StatusControl key={lamp} localDeviceId={lamp} productId={ProductIds.E27} />),
  );

  // Auto-batching changes the state at once but delays the notification, so the two are awaited
  // separately.
  const getStored = () => lamps.map((lamp) => home.store.getState().devices[lamp]?.fade);
  await expect.poll(getStored).toEqual([fade, fade, fade]);
  await expect.poll(() => onStoreChange).toHaveBeenCalled(); // The store notifies its listeners with the next frame.
  await new Promise(requestAnimationFrame); // A second notification would arrive by now.
  expect(onStoreChange).toHaveBeenCalledOnce();
});
