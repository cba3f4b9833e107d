import { beforeEach, describe, expect, it } from 'vitest';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { AirPuvraGroupModeSelection } from './AirPuvraGroupModeSelection';
import { AT_FAN_LEVEL, GUST, getHighlighted, modeButton, SMART } from './testing/purifierModes';

// An air purifier either runs at one of three fan levels, which the app calls Breeze, Gust and Storm mode, or in one of
// the modes Smart, Sleep and Pet. A group has the same buttons for all its purifiers.

// Each purifier also reports the fan level that was chosen last, even if it isn't used now.
const inSmartMode = { status: 'on', run_mode: SMART, p_level: GUST };
const atFanLevel = { status: 'on', run_mode: AT_FAN_LEVEL, p_level: GUST };
const off = { status: 'off', run_mode: SMART, p_level: GUST };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('a group whose purifiers are all in Smart mode', () => {
  beforeEach(() => showGroupOf(inSmartMode, inSmartMode));

  it('highlights Smart mode', () => {
    expect(getHighlighted()).toEqual(['Smart mode']);
  });

  it('sends a new mode to all purifiers', async () => {
    await modeButton('Gust mode').click();
    expect(home.takeChanges()).toEqual([
      { to: 'first', run_mode: AT_FAN_LEVEL, p_level: GUST },
      { to: 'second', run_mode: AT_FAN_LEVEL, p_level: GUST },
    ]);
  });
});

describe('a group whose purifiers run in different modes', () => {
  beforeEach(() => showGroupOf(inSmartMode, atFanLevel));

  it('highlights no mode', () => {
    expect(getHighlighted()).toEqual([]);
  });

  it('sends a new mode to all purifiers', async () => {
    await modeButton('Gust mode').click();
    expect(home.takeChanges()).toEqual([
      { to: 'first', run_mode: AT_FAN_LEVEL, p_level: GUST },
      { to: 'second', run_mode: AT_FAN_LEVEL, p_level: GUST },
    ]);
  });
});

describe('a group of which only one purifier is on', () => {
  beforeEach(() => showGroupOf(inSmartMode, off));

  it('highlights no mode', () => {
    expect(getHighlighted()).toEqual([]);
  });

  it('sends no new mode', async () => {
    await modeButton('Gust mode').click({ force: true });
    expect(home.takeChanges()).toEqual([]);
  });
});

async function showGroupOf(first: DeviceState, second: DeviceState): Promise<void> {
  home.addDevice('first', first, { productId: ProductIds.AIR_PUVRA });
  home.addDevice('second', second, { productId: ProductIds.AIR_PUVRA });
  home.addGroup('group', ['first', 'second']);
  home.show(<AirPuvraGroupModeSelection group={{ id: 'group' }} />);
  await expect.element(modeButton('Pet mode')).toBeVisible();
}
