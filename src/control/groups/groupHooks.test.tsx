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
  useDeviceStateStore.getState().resetAllState(); // no lamp has reported anything yet
});

describe('the brightness of a group', () => {
  const renderBrightness = () =>
    drawHook(home, () => {
      const [common, setForAll, byLamp] = useDeviceGroupState<unknown>(
        'both',
        BrightnessTraitId,
        'the default',
      );
      return { common, setForAll, byLamp };
    });
  const report = (lamp: string, percentage: number) =>
    changeAndDraw(() => home.report(lamp, { brightness: { percentage } }));

  it('is the default until a lamp has reported anything', () => {
    expect(renderBrightness().result.common).toBe('the default');
  });

  it('is the one that all its lamps share', async () => {
    const brightness = renderBrightness();
    await report('left', 50);
    await report('right', 50);
    expect(brightness.result.common).toEqual({ percentage: 50 });
  });

  it('is the default if its lamps differ', async () => {
    const brightness = renderBrightness();
    await report('left', 50);
    await report('right', 70);
    expect(brightness.result.common).toBe('the default');
  });

  describe('while one of its two lamps is out of reach', () => {
    it('is the brightness of the other lamp', async () => {
      const brightness = renderBrightness();
      await report('left', 50);
      await report('right', 70);

      await changeAndDraw(() => home.connect('left', { status: 'unreachable' }));

      expect(brightness.result.common).toEqual({ percentage: 70 });
      expect(brightness.result.byLamp).toEqual([{ localDeviceId: 'right', value: { percentage: 70 } }]);
    });

    it('is only set for the other lamp', () => {
      home.connect('left', { status: 'unreachable' });
      renderBrightness().result.setForAll({ percentage: 20 });
      expect(home.takeChanges()).toEqual([{ to: 'right', brightness: { percentage: 20 } }]);
    });
  });
});

it('the scene of a group comes with its message key, so that callers can also change the scene of single lamps', () => {
  const scene = drawHook(home, () => {
    const [_common, _setForAll, _byLamp, messageKey] = useDeviceGroupState('both', ActiveSceneTraitId);
    return { messageKey };
  });
  expect(scene.result.messageKey).toBe('active_scene');
});

describe('a group whose lamps are outside the home', () => {
  beforeEach(() => {
    // They can only be reached through the cloud.
    home.connect('left', { type: 'cloud' });
    home.connect('right', { type: 'cloud' });
  });

  it('gets no commands unless the caller allows the cloud', async () => {
    const group = drawHook(home, () => useCommandGroupState('both'));
    expect(await group.result.sendGroupCommand('routine', { action: 'list' })).toEqual([]);
    expect(home.takeSent()).toEqual([]);
  });

  it('gets commands through the cloud if the caller allows it', async () => {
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
