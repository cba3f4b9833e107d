/*
 * Follows the brightness of a group of two lamps through silence, agreement, difference and a lost
 * connection. Each test draws the hook in a new home, and then reads its latest result or the
 * changes that were sent. Reports that come after drawing go through changeAndDraw, which has to
 * be awaited before the result is read.
 */
import { beforeEach, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId } from '#/devices/products/traitIds';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useDeviceGroupState } from './useDeviceGroupState';

// The slider of a group shows a single brightness for all its lamps. It reads and sets that brightness with a hook.

/** Calls the hook for a group of the lamps "left" and "right". */
function useGroupBrightness() {
  // The type is unknown because the default here is a text, while the lamps report objects.
  const result = useDeviceGroupState<unknown>('both', BrightnessTraitId, 'the default');
  const [brightness, setBrightness, brightnessOfEachLamp, nameInMessages] = result;
  return { brightness, setBrightness, brightnessOfEachLamp, nameInMessages };
}

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('left', {});
  home.addDevice('right', {});
  home.addGroup('both', ['left', 'right']);
  // This comes last, so that it also clears any state that was stored while the lamps were added.
  useDeviceStateStore.getState().resetAllState(); // no lamp has reported anything yet
});

const lampReports = (lamp: string, percentage: number) =>
  changeAndDraw(() => home.report(lamp, { brightness: { percentage } }));

it('a group has the default brightness until a lamp has reported anything', () => {
  const group = drawHook(home, useGroupBrightness);
  expect(group.result.brightness).toBe('the default');
});

it('a group has the brightness that all its lamps share', async () => {
  const group = drawHook(home, useGroupBrightness);
  await lampReports('left', 50);
  // Each report creates its own object, so the two lamps agree by content, not by identity.
  await lampReports('right', 50);
  expect(group.result.brightness).toEqual({ percentage: 50 });
});

it('a group has the brightness of the left lamp until the right one has reported anything', async () => {
  const group = drawHook(home, useGroupBrightness);
  await lampReports('left', 50);
  // The right lamp has no state at all yet, so it doesn't count as a lamp that differs.
  expect(group.result.brightness).toEqual({ percentage: 50 });
});

it('a group has the default brightness if its lamps differ', async () => {
  const group = drawHook(home, useGroupBrightness);
  await lampReports('left', 50);
  await lampReports('right', 70);
  expect(group.result.brightness).toBe('the default');
});

it('a group has the brightness of the right lamp while the left one is out of reach', async () => {
  const group = drawHook(home, useGroupBrightness);
  await lampReports('left', 50);
  await lampReports('right', 70);

  // The left lamp's 50 drops out, which leaves 70 as the only value. Before this, the group had
  // the default, since 50 and 70 differ.
  await changeAndDraw(() => home.connect('left', { status: 'unreachable' }));

  expect(group.result.brightness).toEqual({ percentage: 70 });
  expect(group.result.brightnessOfEachLamp).toEqual([{ localDeviceId: 'right', value: { percentage: 70 } }]);
});

it('a new brightness is only sent to lamps within reach', () => {
  home.connect('left', { status: 'unreachable' });
  const group = drawHook(home, useGroupBrightness);

  // Nothing has to be awaited, as the change has been sent by the time setBrightness returns.
  group.result.setBrightness({ percentage: 20 });

  expect(home.takeChanges()).toEqual([{ to: 'right', brightness: { percentage: 20 } }]);
});

it('the hook also returns what the brightness is called in messages to the lamps', () => {
  const group = drawHook(home, useGroupBrightness);
  expect(group.result.nameInMessages).toBe('brightness');
});
