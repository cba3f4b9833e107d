/*
 * Checks the value that a group's controls show and the lamps that a change is sent to. The lamps
 * start with 50 and 70 percent, so they share no value until a test changes what one of them
 * reports, its connection or its stored state.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId } from '#/devices/products/traitIds';
import { drawHook } from '../testing/drawHook';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { useDeviceGroupState } from './useDeviceGroupState';

// The controls of a group read and change a value of all its lamps with this hook.

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('left', { brightness: { percentage: 50 } });
  home.addDevice('right', { brightness: { percentage: 70 } });
  home.addGroup('both', ['left', 'right']);
});

/**
 * Gives names to the hook's tuple. The default is a text, so it can't be mistaken for a brightness
 * that a lamp reported.
 */
function useGroupBrightness() {
  const result = useDeviceGroupState<unknown>('both', BrightnessTraitId, 'the default');
  const [brightness, setBrightness, brightnessOfEachLamp] = result;
  return { brightness, setBrightness, brightnessOfEachLamp };
}

describe('the brightness of a group', () => {
  it('is the default while its lamps differ, and then the one that they share', async () => {
    const group = drawHook(home, useGroupBrightness);
    expect(group.result.brightness).toBe('the default');

    // Both lamps now report 70 in separate objects, which count as equal because their fields are
    // compared.
    await changeAndDraw(() => home.report('left', { brightness: { percentage: 70 } }));

    expect(group.result.brightness).toEqual({ percentage: 70 });
  });

  it('is the one of the right lamp while the left lamp is out of reach', async () => {
    const group = drawHook(home, useGroupBrightness);

    // Values are only read from connected members, so the 50 of the left lamp no longer counts
    // against the 70 of the right one.
    await changeAndDraw(() => home.setConnection('left', { status: 'unreachable' }));

    expect(group.result.brightness).toEqual({ percentage: 70 });
    expect(group.result.brightnessOfEachLamp).toEqual([
      { localDeviceId: 'right', value: { percentage: 70 } },
    ]);
  });

  it('is the one of the right lamp until the left lamp reports anything', () => {
    // The left lamp stays in the group, but members without a stored state are left out of the
    // comparison.
    useDeviceStateStore.getState().removeDeviceState('left');

    const group = drawHook(home, useGroupBrightness);

    expect(group.result.brightness).toEqual({ percentage: 70 });
  });

  it('is only changed on lamps within reach', () => {
    home.setConnection('left', { status: 'unreachable' });
    const group = drawHook(home, useGroupBrightness);

    group.result.setBrightness({ percentage: 20 });

    // The hook doesn't filter the targets of a change by connection, so this also covers what
    // happens to the left lamp further down.
    expect(home.takeSent()).toEqual([{ to: 'right', brightness: { percentage: 20 } }]);
  });
});
