/*
 * Checks both group hooks against the same two lamps, which start at 50 and 70 percent and
 * therefore differ. Values flow from the lamps' reports into the result of one hook, while new
 * values and commands flow back out, where takeSent shows what each lamp was sent. Tests that
 * change a lamp after drawing have to await changeAndDraw before they read the result.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId } from '#/devices/products/traitIds';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useCommandGroupState } from './useCommandGroupState';
import { useDeviceGroupState } from './useDeviceGroupState';

// The controls of a group read and change all its lamps with these hooks.

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('left', { brightness: { percentage: 50 } });
  home.addDevice('right', { brightness: { percentage: 70 } });
  home.addGroup('both', ['left', 'right']);
});

function useGroupBrightness() {
  // The type argument unknown permits a text as the default, which can't be confused with a
  // reported brightness object.
  const result = useDeviceGroupState<unknown>('both', BrightnessTraitId, 'the default');
  const [brightness, setBrightness, brightnessOfEachLamp, nameInMessages] = result;
  return { brightness, setBrightness, brightnessOfEachLamp, nameInMessages };
}

describe('useDeviceGroupState', () => {
  it('returns the default while the lamps differ', () => {
    const group = drawHook(home, useGroupBrightness);
    expect(group.result.brightness).toBe('the default');
  });

  it('returns the name that the brightness has in messages', () => {
    const group = drawHook(home, useGroupBrightness);
    expect(group.result.nameInMessages).toBe('brightness');
  });

  it('returns the new brightness as soon as all lamps have reported it', async () => {
    const group = drawHook(home, useGroupBrightness);

    // The right lamp already has 70, so this single report makes the lamps agree, and the default
    // gives way to 70.
    await changeAndDraw(() => home.report('left', { brightness: { percentage: 70 } }));

    expect(group.result.brightness).toEqual({ percentage: 70 });
  });

  it('returns the brightness of the right lamp while the left one is out of reach', async () => {
    const group = drawHook(home, useGroupBrightness);

    // With the left lamp gone, its 50 no longer conflicts with 70. It also disappears from the
    // list for each lamp, instead of staying there without a value.
    await changeAndDraw(() => home.connect('left', { status: 'unreachable' }));

    expect(group.result.brightness).toEqual({ percentage: 70 });
    expect(group.result.brightnessOfEachLamp).toEqual([
      { localDeviceId: 'right', value: { percentage: 70 } },
    ]);
  });

  it('only sends a new brightness to lamps within reach', () => {
    home.connect('left', { status: 'unreachable' });
    const group = drawHook(home, useGroupBrightness);

    group.result.setBrightness({ percentage: 20 });

    // toEqual compares the entire list, so an additional message to the left lamp would fail the
    // test.
    expect(home.takeSent()).toEqual([{ to: 'right', type: 'request', brightness: { percentage: 20 } }]);
  });
});

describe('useCommandGroupState, for lamps that can only be reached through the cloud,', () => {
  // Runs after the outer beforeEach, which has to create the home and its lamps first.
  beforeEach(() => {
    home.connect('left', { type: 'cloud' });
    home.connect('right', { type: 'cloud' });
  });

  it('sends no commands by default', async () => {
    const group = drawHook(home, () => useCommandGroupState('both'));

    const outcomes = await group.result.sendGroupCommand('routine', { action: 'list' });

    expect(outcomes).toEqual([]);
    expect(home.takeSent()).toEqual([]);
  });

  it('sends commands if the cloud is allowed', async () => {
    const isLocalOnly = false;
    const group = drawHook(home, () => useCommandGroupState('both', isLocalOnly));

    const outcomes = await group.result.sendGroupCommand('routine', { action: 'list' });

    expect(outcomes).toEqual([
      { deviceId: 'left', status: 'success' },
      { deviceId: 'right', status: 'success' },
    ]);
    // The lamps are expected in the order in which the group lists them.
    expect(home.takeSent()).toMatchObject([
      { to: 'left', type: 'routine', action: 'list' },
      { to: 'right', type: 'routine', action: 'list' },
    ]);
  });
});
