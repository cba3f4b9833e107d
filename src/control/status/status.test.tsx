/*
 * Checks whether status buttons are shown as on and what a press on them sends, for single devices
 * and for groups. For one device, pressOne does the whole round from setup to sent messages, and
 * the tables feed it products, states, connections and fade times. The last two tests set up
 * several devices themselves: one watches how reported fade times get into the store, the other
 * how a group sums up its members and passes a press on to them.
 */
import { describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord, FadeSetting } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import { openTestControls } from '../testing/openTestControls';
import { StatusControl } from './StatusControl';
import { StatusGroupControl } from './StatusGroupControl';

// Vitest hoists this call above the imports, so the controls load with the mock in place of the
// socket module.
vi.mock('#/communication/cloud/socket/socket');

const button = page.getByRole('switch');
const { VANTERI_BLACK_SHIELD, AIR_PUVRA, ZR2, PET_WATER_FOUNTAIN, E27 } = ProductIds;
/** The firmware of a lamp that can fade. Older ones can't. */
const firmwareVersion = 'V1.1.1.104';

/**
 * Fields that a case leaves out get the defaults of pressOne: an empty state, an empty record and
 * the connection status 'connected'.
 */
interface Case {
  state?: DeviceState;
  record?: Partial<DeviceRecord>;
  connectionStatus?: ConnectionStatus;
  deviceType?: DeviceTypes;
}

/**
 * Renders the button of a device and presses it. Returns whether the button was shown as on, and the messages that were
 * sent.
 */
async function pressOne({ state = {}, record = {}, connectionStatus = 'connected', deviceType }: Case) {
  const home = openTestControls();
  home.addDevice('a', state, record);
  const productId = record.productId ?? ProductIds.E27_RGB;
  home.show(<StatusControl localDeviceId="a" {...{ productId, connectionStatus, deviceType }} />);
  // `force` skips the checks that the element can be clicked. Without it, the click could wait in
  // vain for a button that is disabled because its device is out of reach.
  await button.click({ force: true });
  // This is read after the press. A connected device that was on is still expected to be shown as
  // on here, although 'off' has just been sent.
  const isOn = button.element().getAttribute('aria-checked') === 'true';
  // `type` is removed so that the cases list only the fields that matter to them.
  return [isOn, ...home.takeSent().map(([, { type: _, ...message }]) => message)];
}

// The product decides which property is switched: ZR2 uses `cleaning` instead of `status`. The two
// AIR_PUVRA rows start from the same state, and only the device type 'light' makes the press
// switch `les`.
test.each<[string, DeviceState, sent: DeviceState, deviceType?: DeviceTypes]>([
  [E27, {}, { status: 'on' }],
  [E27, { status: 'on' }, { status: 'off' }],
  [VANTERI_BLACK_SHIELD, { status: 'on' }, { status: 'off' }],
  [PET_WATER_FOUNTAIN, {}, { status: 'on' }],
  [AIR_PUVRA, { status: 'on', les: 'off' }, { status: 'off', p_level: 2, run_mode: 0 }],
  [AIR_PUVRA, { status: 'on', les: 'off' }, { les: 'on' }, 'light'],
  [ZR2, { cleaning: 'on' }, { cleaning: 'off' }],
])('pressing the button of %s with %j sends %j', async (productId, state, sent, deviceType) => {
  const [, ...messages] = await pressOne({ state, record: { productId }, deviceType });
  expect(messages).toEqual([sent]);
});

test.each<[ConnectionStatus | undefined, isOn: boolean, DeviceState[]]>([
  ['connected', true, [{ status: 'off' }]],
  ['offline', false, []],
  ['unreachable', false, []],
  ['connecting', false, []],
])('a device that is %s is shown as on: %s, and a press sends %j', async (connectionStatus, isOn, sent) => {
  // If nothing is sent, the result is just [false], so any message from a device out of reach
  // fails the test.
  expect(await pressOne({ state: { status: 'on' }, connectionStatus })).toEqual([isOn, ...sent]);
});

describe('a lamp is sent its fade times only if it lacks them', () => {
  // Only the time for the direction of the switch is compared. With 2000 stored for `in`, a report
  // of 0 or no report at all makes the press send 2000, while a report of 2000 doesn't. When
  // switching off, a stored `in` without `out` sends nothing extra.
  test.each<[status: string, stored: Partial<FadeSetting> | undefined, reported: unknown, sent: DeviceState]>(
    [
      ['off', { in: 2000, out: 0 }, { in: 2000, out: 0 }, { status: 'on' }],
      ['off', { in: 2000, out: 0 }, { in: 0 }, { status: 'on', fade: { in: 2000 } }],
      ['off', { in: 2000, out: 0 }, undefined, { status: 'on', fade: { in: 2000 } }],
      ['on', { in: 2000, out: 500 }, { in: 0, out: 0 }, { status: 'off', fade: { out: 500 } }],
      ['on', { in: 2000 }, { in: 0, out: 0 }, { status: 'off' }],
      // The lamp got its times before it was in this account.
      ['off', undefined, { in: 2000, out: 2000 }, { status: 'on' }],
      ['on', undefined, { in: 2000 }, { status: 'off' }],
    ],
  )('while it is %s, with %j stored and %j reported', async (status, stored, fade, sent) => {
    const record = { firmwareVersion, fade: stored as FadeSetting };
    // slice(1) drops the flag for the button's look and leaves the messages.
    expect((await pressOne({ state: { status, fade }, record })).slice(1)).toEqual([sent]);
  });

  test('and never if its firmware can’t fade', async () => {
    // The lamp reports no times, so the stored 2000 would be sent if the firmware could fade.
    const record = { firmwareVersion: 'V1.0.0.0', fade: { in: 2000, out: 0 } };
    expect(await pressOne({ state: { status: 'off' }, record })).toEqual([false, { status: 'on' }]);
  });
});

test('the first fade times that lamps report are stored together, after the render', async () => {
  const home = openTestControls();
  const fade = { in: 500, out: 200 };
  const ids = ['a', 'b', 'c'];
  for (const id of ids) home.addDevice(id, { fade });
  const changes = vi.fn();
  // Subscribed only now, so that the setup above isn't counted.
  home.store.subscribe(changes);
  home.show(ids.map((id) => <StatusControl key={id} localDeviceId={id} productId={E27} />));
  const known = () => ids.map((id) => home.store.getState().devices[id]?.fade);
  await expect.poll(known).toEqual([fade, fade, fade]);
  await expect.poll(() => changes.mock.calls.length).toBe(1);
});

/**
 * The groups of E27 and VANTERI_BLACK_SHIELD are sent these zero times with the status, the other
 * two groups aren't.
 */
const noFade = { temp_fade: { in: 0, out: 0 } };

// With one device on and one off, the E27 group counts as on, but the AIR_PUVRA group as off. The
// same press therefore switches the first group off and the second on.
test.each<[productId: string, states: DeviceState[], isOn: boolean, sent: DeviceState]>([
  [E27, [{ status: 'on' }, { status: 'off' }], true, { status: 'off', ...noFade }],
  [VANTERI_BLACK_SHIELD, [{ status: 'off' }, {}], false, { status: 'on', ...noFade }],
  [AIR_PUVRA, [{ status: 'on' }, { status: 'off' }], false, { status: 'on' }],
  [ZR2, [{ cleaning: 'on' }, {}], true, { cleaning: 'off' }],
])('a group of %s with %j is on: %s, and a press sends %j', async (productId, states, isOn, sent) => {
  const home = openTestControls();
  for (const [index, state] of states.entries()) home.addDevice(String(index), state, { productId });
  // A device out of reach doesn't count, whatever it last reported.
  home.addDevice('away', { status: isOn ? 'off' : 'on', cleaning: 'off' }, { productId });
  // The VANTERI_BLACK_SHIELD row depends on this: 'away' last reported 'on', yet the group must be
  // shown as off.
  home.connect('away', { status: 'offline' });
  home.addGroup('g', ['0', '1', 'away']);
  home.show(<StatusGroupControl entityId="g" connectionStatus="connected_with_warning" />);
  // Waits for the right look before the press, because the look decides whether the press switches
  // on or off.
  await expect.element(button).toHaveAttribute('aria-checked', String(isOn));
  await button.click();
  // The full list is compared, so a message to 'away' would fail the test.
  expect(home.takeSent().map(([to, message]) => [to, message])).toEqual(
    ['0', '1'].map((id) => [id, { type: 'request', ...sent }]),
  );
});
