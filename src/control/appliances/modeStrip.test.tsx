/*
 * Shows the mode buttons of one simulated purifier and checks which is highlighted, what a press
 * sends and when they are disabled. Each test starts with a new home, adds the purifier through
 * showPurifier, and then either reads the highlighted labels or presses a button and takes the
 * changes that were sent.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { AirPuvraModeSelection } from './AirPuvraModeSelection';
import {
  AT_FAN_LEVEL,
  BREEZE,
  GUST,
  getHighlighted,
  modeButton,
  PET,
  SLEEP,
  SMART,
  STORM,
} from './testing/purifierModes';

// An air purifier either runs at one of three fan levels, which the app calls Breeze, Gust and Storm mode, or in one of
// the modes Smart, Sleep and Pet.

let home: ReturnType<typeof openTestControls>;
// Each test gets its own home, so takeChanges returns only what that test has sent.
beforeEach(() => {
  home = openTestControls();
});

describe('the mode buttons of an air purifier', () => {
  // The expected list is complete, so a second highlighted button would fail the test as well.
  it.each<[string, { state: DeviceState; highlighted: string[] }]>([
    [
      'highlight the fan level',
      { state: { status: 'on', run_mode: AT_FAN_LEVEL, p_level: STORM }, highlighted: ['Storm mode'] },
    ],
    [
      'highlight the fan level if no run mode is reported',
      { state: { status: 'on', p_level: GUST }, highlighted: ['Gust mode'] },
    ],
    [
      'highlight the run mode instead of the last fan level',
      { state: { status: 'on', run_mode: SMART, p_level: GUST }, highlighted: ['Smart mode'] },
    ],
    [
      'highlight nothing while the purifier is off',
      { state: { status: 'off', run_mode: SMART }, highlighted: [] },
    ],
    ['highlight nothing while its status is unknown', { state: { run_mode: SMART }, highlighted: [] }],
  ])('%s', async (_, { state, highlighted }) => {
    await showPurifier(state);
    expect(getHighlighted()).toEqual(highlighted);
  });

  // Starts in Sleep mode, so that each button pressed in the cases for a running purifier stands
  // for a different mode.
  const on = { status: 'on', run_mode: SLEEP };
  const off = { status: 'off', run_mode: SMART };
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
    await showPurifier(state);
    await modeButton(press).click();
    // Compares the whole list, so a second message fails, and so does an unneeded status for a
    // purifier that is already on.
    expect(home.takeChanges()).toEqual([{ to: 'purifier', ...sent }]);
  });

  it('send nothing while it is unknown whether the purifier is on', async () => {
    await showPurifier({ run_mode: SMART });
    // The button is disabled here. Without force, the click would wait for it to become enabled
    // until it times out.
    await modeButton('Sleep mode').click({ force: true });
    expect(home.takeChanges()).toEqual([]);
  });

  it('are disabled and not highlighted while the purifier is out of reach', async () => {
    await showPurifier({ status: 'on', run_mode: SLEEP });
    // Proves that there is a highlight and an enabled button first. Otherwise the checks after the
    // disconnection could pass without any change.
    expect(getHighlighted()).toEqual(['Sleep mode']);
    await expect.element(modeButton('Pet mode')).toBeEnabled();

    home.connect('purifier', { status: 'unreachable' });

    // The page is updated some time after the connection changes, so this check is repeated until
    // it holds.
    await expect.poll(getHighlighted).toEqual([]);
    await expect.element(modeButton('Pet mode')).toBeDisabled();
  });
});

/**
 * Waits for a button because getHighlighted doesn't wait. On a page that is still empty, the tests
 * that expect no highlight would pass for the wrong reason.
 */
async function showPurifier(state: DeviceState): Promise<void> {
  home.addDevice('purifier', state, { productId: ProductIds.AIR_PUVRA });
  home.show(<AirPuvraModeSelection localDeviceId="purifier" />);
  await expect.element(modeButton('Pet mode')).toBeVisible();
}
