import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { AirPuvraGroupModeSelection } from './AirPuvraGroupModeSelection';
import { AirPuvraModeSelection } from './AirPuvraModeSelection';

// An air purifier either runs in one of the modes Smart, Sleep and Pet, or at a fan level. The app calls the three
// fan levels Breeze, Gust and Storm mode. A group has the same buttons for all its purifiers.

/** The run modes of an air purifier: values of `run_mode`. At `AT_FAN_LEVEL`, the purifier runs at its fan level. */
const AT_FAN_LEVEL = 0;
const SMART = 1;
const SLEEP = 2;
const PET = 3;

/** The fan levels of an air purifier: values of `p_level`. */
const BREEZE = 1;
const GUST = 2;
const STORM = 3;

// What purifiers report. They also report the fan level that was chosen last, even if it isn't used now.
const inSmartMode = { status: 'on', run_mode: SMART, p_level: GUST };
const inSleepMode = { status: 'on', run_mode: SLEEP }; // has reported no fan level yet
const atFanLevel = { status: 'on', run_mode: AT_FAN_LEVEL, p_level: GUST };
const off = { status: 'off', run_mode: SMART, p_level: GUST };
const withoutMode = { status: 'on', p_level: STORM };
const withoutStatus = { run_mode: SMART };

/** Returns the button of a run mode or fan level by its text, such as "Gust mode". */
const modeButton = (name: string) => page.getByRole('button', { name });

/** Returns the texts of the highlighted buttons. */
const getHighlighted = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((button) => button.getAttribute('aria-label'));

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

async function showPurifier(state: DeviceState): Promise<void> {
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.show(<AirPuvraModeSelection localDeviceId="purifier" />);
  await expect.element(modeButton('Pet mode')).toBeVisible(); // The page is ready.
}

it.each<[string, { state: DeviceState; highlighted: string[] }]>([
  ['its fan level', { state: atFanLevel, highlighted: ['Gust mode'] }],
  ['its fan level if it has reported no mode', { state: withoutMode, highlighted: ['Storm mode'] }],
  ['its mode, and not its last fan level', { state: inSmartMode, highlighted: ['Smart mode'] }],
  ['nothing while it is off', { state: off, highlighted: [] }],
  ['nothing while it is unknown whether it is on', { state: withoutStatus, highlighted: [] }],
])('an air purifier highlights %s', async (_, { state, highlighted }) => {
  await showPurifier(state);
  expect(getHighlighted()).toEqual(highlighted);
});

describe('a press on a button of an air purifier', () => {
  it.each([
    ['sets a mode', { state: inSleepMode, button: 'Smart mode', sent: { run_mode: SMART } }],
    [
      'sets a fan level',
      { state: inSleepMode, button: 'Breeze mode', sent: { run_mode: AT_FAN_LEVEL, p_level: BREEZE } },
    ],
    [
      'also switches the purifier on for a mode',
      { state: off, button: 'Sleep mode', sent: { status: 'on', run_mode: SLEEP } },
    ],
    ['also switches the purifier on for a fan level', { state: off, button: 'Gust mode', sent: atFanLevel }],
  ])('%s', async (_, { state, button, sent }) => {
    await showPurifier(state);
    await modeButton(button).click();
    expect(home.takeSent()).toEqual([{ to: 'purifier', ...sent }]);
  });

  it.each([
    ['for 20 minutes by default', { state: inSleepMode, minutes: 20 }],
    ['for as long as the user has chosen before', { state: { ...inSleepMode, pet_tm: 45 }, minutes: 45 }],
  ])('sets the pet mode %s', async (_, { state, minutes }) => {
    await showPurifier(state);
    await modeButton('Pet mode').click();
    expect(home.takeSent()).toEqual([{ to: 'purifier', run_mode: PET, pet_tm: minutes }]);
  });

  it('isn’t possible while it is unknown whether the purifier is on', async () => {
    await showPurifier(withoutStatus);
    await expect.element(modeButton('Sleep mode')).toBeDisabled();
  });
});

it('the buttons are disabled and not highlighted while the purifier is out of reach', async () => {
  await showPurifier(inSleepMode);
  expect(getHighlighted()).toEqual(['Sleep mode']);
  await expect.element(modeButton('Pet mode')).toBeEnabled();

  home.setConnection('purifier', { status: 'unreachable' });

  await expect.poll(getHighlighted).toEqual([]);
  await expect.element(modeButton('Pet mode')).toBeDisabled();
});

describe('a group of two air purifiers', () => {
  async function showGroupOf(first: DeviceState, second: DeviceState): Promise<void> {
    home.addDevice('first', first, { productId: ProductIds.AIR_PUVRA });
    home.addDevice('second', second, { productId: ProductIds.AIR_PUVRA });
    home.addGroup('group', ['first', 'second']);
    home.show(<AirPuvraGroupModeSelection group={{ id: 'group' }} />);
    await expect.element(modeButton('Pet mode')).toBeVisible(); // The page is ready.
  }

  it.each([
    ['their mode if both run in the same one', { second: inSmartMode, highlighted: ['Smart mode'] }],
    ['no mode if they run in different ones', { second: atFanLevel, highlighted: [] }],
    ['no mode if one of them is off', { second: off, highlighted: [] }],
  ])('highlights %s', async (_, { second, highlighted }) => {
    await showGroupOf(inSmartMode, second);
    expect(getHighlighted()).toEqual(highlighted);
  });

  it('sends a new mode to both, even if their current modes differ', async () => {
    await showGroupOf(inSmartMode, atFanLevel);
    await modeButton('Gust mode').click();
    expect(home.takeSent()).toEqual([
      { to: 'first', run_mode: AT_FAN_LEVEL, p_level: GUST },
      { to: 'second', run_mode: AT_FAN_LEVEL, p_level: GUST },
    ]);
  });

  it('can’t get a new mode if one of them is off', async () => {
    await showGroupOf(inSmartMode, off);
    await expect.element(modeButton('Gust mode')).toBeDisabled();
  });
});
