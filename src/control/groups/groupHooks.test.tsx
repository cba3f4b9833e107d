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

describe('the brightness of a group', () => {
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

  it('is the default until a lamp has reported anything', () => {
    useDeviceStateStore.getState().resetAllState(); // removes the empty states that the lamps have reported
    expect(drawBrightness().result.commonValue).toBe('default');
  });

  it('is the one that all its lamps share', async () => {
    const brightness = drawBrightness();
    await report('left', 50);
    await report('right', 50);
    expect(brightness.result.commonValue).toEqual({ percentage: 50 });
  });

  it('is the default if its lamps differ', async () => {
    const brightness = drawBrightness();
    await report('left', 50);
    await report('right', 70);
    expect(brightness.result.commonValue).toBe('default');
  });

  describe('with a lamp out of reach', () => {
    it('is that of the other lamp', async () => {
      const brightness = drawBrightness();
      await report('left', 50);
      await report('right', 70);

      await changeAndDraw(() => home.connect('left', { status: 'unreachable' }));

      expect(brightness.result.commonValue).toEqual({ percentage: 70 });
      expect(brightness.result.values).toEqual([{ localDeviceId: 'right', value: { percentage: 70 } }]);
    });

    it('is only set for the other lamp', () => {
      home.connect('left', { status: 'unreachable' });
      drawBrightness().result.setValue({ percentage: 20 });
      expect(home.takeChanges()).toEqual([{ to: 'right', brightness: { percentage: 20 } }]);
    });
  });
});

it('the scene of a group is called "active_scene" in messages', () => {
  const messageKey = drawHook(home, () => {
    const [, , , key] = useDeviceGroupState('both', ActiveSceneTraitId);
    return key;
  });
  expect(messageKey.result).toBe('active_scene');
});

describe('a group whose lamps are connected through the cloud', () => {
  beforeEach(() => {
    home.connect('left', { type: 'cloud' });
    home.connect('right', { type: 'cloud' });
  });

  it('gets no commands by default, because they are only for lamps at home', async () => {
    const group = drawHook(home, () => useCommandGroupState('both'));
    expect(await group.result.sendGroupCommand('routine', { action: 'list' })).toEqual([]);
    expect(home.takeSent()).toEqual([]);
  });

  it('gets commands if they aren’t only for lamps at home', async () => {
    const isLocalOnly = false;
    const group = drawHook(home, () => useCommandGroupState('both', isLocalOnly));
    expect(await group.result.sendGroupCommand('routine', { action: 'list' })).toEqual([
      { deviceId: 'left', status: 'success' },
      { deviceId: 'right', status: 'success' },
    ]);
    const sent = home.takeSent().map(([to, message]) => ({ to, ...message }));
    expect(sent).toMatchObject([
      { to: 'left', type: 'routine', action: 'list' },
      { to: 'right', type: 'routine', action: 'list' },
    ]);
  });
});
