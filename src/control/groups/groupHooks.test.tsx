import { beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { ActiveSceneTraitId, BrightnessTraitId } from '#/devices/products/traitIds';
import { drawHook } from '../testing/drawHook';
import { openTestControls } from '../testing/openTestControls';
import { useCommandGroupState } from './useCommandGroupState';
import { useDeviceGroupState } from './useDeviceGroupState';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('left', {});
  home.addDevice('right', {});
  home.addGroup('both', ['left', 'right']);
});

describe('useDeviceGroupState', () => {
  const drawBrightness = () =>
    drawHook(home, () => {
      const [commonValue, setValue, values] = useDeviceGroupState<unknown>(
        'both',
        BrightnessTraitId,
        'default',
      );
      return { commonValue, setValue, values };
    });
  const report = (lamp: string, percentage: number) =>
    changeAndDraw(() => home.report(lamp, { brightness: { percentage } }));

  it('returns the value that all members share, or the default', async () => {
    useDeviceStateStore.getState().resetAllState();
    const brightness = drawBrightness();
    expect(brightness.result.commonValue).toBe('default');

    await report('left', 50);
    await report('right', 50);
    expect(brightness.result.commonValue).toEqual({ percentage: 50 });

    await report('right', 70);
    expect(brightness.result.commonValue).toBe('default');
  });

  it('ignores members out of reach, and doesn’t send them new values', async () => {
    const brightness = drawBrightness();
    await report('left', 50);
    await report('right', 70);

    await changeAndDraw(() => home.connect('left', { status: 'unreachable' }));
    expect(brightness.result.commonValue).toEqual({ percentage: 70 });
    expect(brightness.result.values).toEqual([{ localDeviceId: 'right', value: { percentage: 70 } }]);

    brightness.result.setValue({ percentage: 20 });
    expect(home.takeSent()).toEqual([['right', { type: 'request', brightness: { percentage: 20 } }, {}]]);
  });

  it('returns the name that the members use for the property', () => {
    const messageKey = drawHook(home, () => useDeviceGroupState('both', ActiveSceneTraitId)[3]);
    expect(messageKey.result).toBe('active_scene');
  });
});

describe('useCommandGroupState, if all members need the cloud,', () => {
  beforeEach(() => {
    home.connect('left', { type: 'cloud', status: 'offline' });
    home.connect('right', { type: 'cloud', status: 'offline' });
  });

  it('sends them no commands by default', async () => {
    const group = drawHook(home, () => useCommandGroupState('both'));
    expect(await group.result.sendGroupCommand('routine', { action: 'list' })).toEqual([]);
  });

  it('sends them commands on demand', async () => {
    const isLocalOnly = false;
    const group = drawHook(home, () => useCommandGroupState('both', isLocalOnly));
    expect(await group.result.sendGroupCommand('routine', { action: 'list' })).toHaveLength(2);
  });
});
