/*
 * Checks the mode buttons of a single purifier and of a group in a simulated home. The tests add
 * devices with a reported state, show the selection, wait until it is visible, and then compare
 * the highlighted labels or the changes that a press has sent. Both parts share the helpers and
 * the home, which is replaced before each test. They differ when a purifier is off: a single one
 * is switched on by a press, while a group with one purifier off sends nothing.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { AirPuvraGroupModeSelection } from './AirPuvraGroupModeSelection';
import { AirPuvraModeSelection } from './AirPuvraModeSelection';

// An air purifier either runs at one of three fan levels, which the app calls Breeze, Gust and Storm mode, or in one of
// the modes Smart, Sleep and Pet.

// The values of `run_mode`.
const AT_FAN_LEVEL = 0;
const SMART = 1;
const SLEEP = 2;
const PET = 3;

// The values of `p_level`.
const BREEZE = 1;
const GUST = 2;
const STORM = 3;

/**
 * Returns a locator, which looks for the button only when it is used, so it can also wait for one
 * that isn't there yet.
 */
const modeButton = (name: string) => page.getByRole('button', { name });
/**
 * Reads the page immediately and returns the labels in page order. Callers therefore have to wait
 * for the buttons first, or poll.
 */
const getHighlighted = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((button) => button.getAttribute('aria-label'));

let home: ReturnType<typeof openTestControls>;
// A new home keeps the devices and changes of one test out of the next.
beforeEach(() => {
  home = openTestControls();
});
const addPurifier = (id: string, state: DeviceState) =>
  home.addDevice(id, state, { productId: ProductIds.AIR_PUVRA });

describe('the modes of an air purifier', () => {
  // Returns only once a button is visible. Otherwise the cases that expect no highlight would also
  // pass on an empty page.
  const show = async (state: DeviceState) => {
    addPurifier('purifier', state);
    home.show(<AirPuvraModeSelection localDeviceId="purifier" />);
    await expect.element(modeButton('Pet mode')).toBeVisible();
  };

  // The fan level counts only if run_mode is 0 or missing. A status other than on, including a
  // missing one, leaves everything without a highlight.
  it.each<[string, { state: DeviceState; highlighted: string[] }]>([
    [
      'the fan level',
      { state: { status: 'on', run_mode: AT_FAN_LEVEL, p_level: STORM }, highlighted: ['Storm mode'] },
    ],
    [
      'the fan level if no run mode is reported',
      { state: { status: 'on', p_level: GUST }, highlighted: ['Gust mode'] },
    ],
    [
      'the run mode instead of the fan level',
      { state: { status: 'on', run_mode: SMART, p_level: GUST }, highlighted: ['Smart mode'] },
    ],
    ['nothing while the purifier is off', { state: { status: 'off', run_mode: SMART }, highlighted: [] }],
    ['nothing while its status is unknown', { state: { run_mode: SMART }, highlighted: [] }],
  ])('highlight %s', async (_, { state, highlighted }) => {
    await show(state);
    expect(getHighlighted()).toEqual(highlighted);
  });

  // Already in Smart mode, so the case that presses Smart mode also shows that the active button
  // still sends its value.
  const on = { status: 'on', run_mode: SMART };
  const off = { status: 'off', run_mode: SMART };
  // sent lists the complete change except for the recipient. The status is part of it only for the
  // purifier that was off.
  it.each<[string, { state: DeviceState; press: string; sent: DeviceState }]>([
    [
      'set a fan level',
      { state: on, press: 'Breeze mode', sent: { run_mode: AT_FAN_LEVEL, p_level: BREEZE } },
    ],
    ['set a run mode', { state: on, press: 'Smart mode', sent: { run_mode: SMART } }],
    [
      'let the pet mode last 20 minutes by default',
      { state: on, press: 'Pet mode', sent: { run_mode: PET, pet_tm: 20 } },
    ],
    [
      'let the pet mode last as long as the user has chosen before',
      { state: { ...on, pet_tm: 45 }, press: 'Pet mode', sent: { run_mode: PET, pet_tm: 45 } },
    ],
    [
      'also switch the purifier on for a run mode',
      { state: off, press: 'Sleep mode', sent: { status: 'on', run_mode: SLEEP } },
    ],
    [
      'also switch the purifier on for a fan level',
      { state: off, press: 'Gust mode', sent: { status: 'on', run_mode: AT_FAN_LEVEL, p_level: GUST } },
    ],
  ])('%s', async (_, { state, press, sent }) => {
    await show(state);
    await modeButton(press).click();
    expect(home.takeChanges()).toEqual([{ to: 'purifier', ...sent }]);
  });

  it('send nothing while it is unknown whether the purifier is on', async () => {
    await show({ run_mode: SMART });
    // Without force, the click would wait for the disabled button until it times out, and nothing
    // would be learned about what is sent.
    await modeButton('Sleep mode').click({ force: true });
    expect(home.takeChanges()).toEqual([]);
  });

  it('are disabled and not highlighted while the purifier is out of reach', async () => {
    await show({ status: 'on', run_mode: SLEEP });
    // Makes sure that there is a highlight to lose before the connection changes.
    expect(getHighlighted()).toEqual(['Sleep mode']);
    await expect.element(modeButton('Pet mode')).toBeEnabled();

    home.connect('purifier', { status: 'unreachable' });

    // Polls because the page follows the new connection status with a delay.
    await expect.poll(getHighlighted).toEqual([]);
    await expect.element(modeButton('Pet mode')).toBeDisabled();
  });
});

describe('the modes of a group', () => {
  /** Is in Smart mode. Its fan level is the last one that the user has chosen. */
  const smart = { status: 'on', run_mode: SMART, p_level: GUST };
  // One change for each member, in the order of the group. There is no status in it, as both
  // purifiers are on.
  const gustForBoth = [
    { to: 'first', run_mode: AT_FAN_LEVEL, p_level: GUST },
    { to: 'second', run_mode: AT_FAN_LEVEL, p_level: GUST },
  ];
  // The component gets only the group's id, so the members and their states have to be in the home
  // before it is shown.
  const showGroupOf = async (first: DeviceState, second: DeviceState) => {
    addPurifier('first', first);
    addPurifier('second', second);
    home.addGroup('group', ['first', 'second']);
    home.show(<AirPuvraGroupModeSelection group={{ id: 'group' }} />);
    await expect.element(modeButton('Pet mode')).toBeVisible();
  };

  it('highlight the common mode, and set a new one for all purifiers', async () => {
    await showGroupOf(smart, smart);
    expect(getHighlighted()).toEqual(['Smart mode']);

    await modeButton('Gust mode').click();
    expect(home.takeChanges()).toEqual(gustForBoth);
  });

  // Both report the same p_level, but only the second one runs at it, so they have no mode in
  // common. This prevents the highlight, not the press.
  it('highlight nothing if one purifier is in Smart mode, and the other runs at a fan level', async () => {
    await showGroupOf(smart, { ...smart, run_mode: AT_FAN_LEVEL });
    expect(getHighlighted()).toEqual([]);

    await modeButton('Gust mode').click();
    expect(home.takeChanges()).toEqual(gustForBoth);
  });

  // Being off makes the difference here, since both report the same run mode and fan level.
  it('highlight and send nothing if only one purifier is on', async () => {
    await showGroupOf(smart, { ...smart, status: 'off' });
    expect(getHighlighted()).toEqual([]);

    // The click is forced because the buttons are disabled in this state.
    await modeButton('Gust mode').click({ force: true });
    expect(home.takeChanges()).toEqual([]);
  });
});
