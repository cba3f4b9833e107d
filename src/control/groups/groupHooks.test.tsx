import { beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId } from '#/devices/products/traitIds';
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

function useGroupBrightness() {
  const result = useDeviceGroupState<unknown>('both', BrightnessTraitId, 'the default');
  const [shared, setForAll, byLamp, messageKey] = result;
  return { shared, setForAll, byLamp, messageKey };
}

describe('the brightness of a group', () => {
  const letLampReport = (lamp: string, brightness: { percentage: number }) =>
    changeAndDraw(() => home.report(lamp, { brightness }));

  it('is the default until a lamp has reported anything', () => {
    const group = drawHook(home, useGroupBrightness);
    expect(group.result.shared).toBe('the default');
  });

  it('is the one that all its lamps share', async () => {
    const group = drawHook(home, useGroupBrightness);
    await letLampReport('left', { percentage: 50 });
    await letLampReport('right', { percentage: 50 });
    expect(group.result.shared).toEqual({ percentage: 50 });
  });

  it('is the default if its lamps differ', async () => {
    const group = drawHook(home, useGroupBrightness);
    await letLampReport('left', { percentage: 50 });
    expect(group.result.shared).toEqual({ percentage: 50 });

    await letLampReport('right', { percentage: 70 });
    expect(group.result.shared).toBe('the default');
  });

  it('is that of the right lamp while the left one is out of reach', async () => {
    const group = drawHook(home, useGroupBrightness);
    await letLampReport('left', { percentage: 50 });
    await letLampReport('right', { percentage: 70 });

    await changeAndDraw(() => home.connect('left', { status: 'unreachable' }));

    expect(group.result.shared).toEqual({ percentage: 70 });
    expect(group.result.byLamp).toEqual([{ localDeviceId: 'right', value: { percentage: 70 } }]);
  });

  it('is only set for lamps within reach', () => {
    home.connect('left', { status: 'unreachable' });
    const group = drawHook(home, useGroupBrightness);

    group.result.setForAll({ percentage: 20 });

    expect(home.takeChanges()).toEqual([{ to: 'right', brightness: { percentage: 20 } }]);
  });

  it('comes with the name that it has in messages to the lamps', () => {
    const group = drawHook(home, useGroupBrightness);
    expect(group.result.messageKey).toBe('brightness');
  });
});

describe('a group whose lamps can only be reached through the cloud', () => {
  beforeEach(() => {
    home.connect('left', { type: 'cloud' });
    home.connect('right', { type: 'cloud' });
  });

  it('gets no commands by default', async () => {
    const group = drawHook(home, () => useCommandGroupState('both'));
    expect(await group.result.sendGroupCommand('routine', { action: 'list' })).toEqual([]);
    expect(home.takeSent()).toEqual([]);
  });

  it('gets commands if the caller allows the cloud', async () => {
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
