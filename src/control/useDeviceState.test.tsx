import { beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId, StatusTraitId } from '#/devices/products/traitIds';
import { drawHook } from './testing/drawHook';
import { openTestControls } from './testing/openTestControls';
import { useDeviceState, useDeviceStateSelector, useDeviceStateSetter } from './useDeviceState';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', {});
});

describe('useDeviceState', () => {
  const drawStatus = () =>
    drawHook(home, () => {
      const [value, setValue, messageKey] = useDeviceState<unknown>('lamp', StatusTraitId, 'off');
      return { value, setValue, messageKey };
    });

  it('returns the default until the lamp reports a value, even if that is 0', async () => {
    const status = drawStatus();
    expect(status.result).toMatchObject({ value: 'off', messageKey: 'status' });

    await changeAndDraw(() => home.report('lamp', { status: 0 }));
    expect(status.result.value).toBe(0);
  });

  it('sends a new value, with additional fields', async () => {
    const status = drawStatus();
    await status.result.setValue('on', { transition: 1 });
    expect(home.takeSent()).toEqual([['lamp', { type: 'request', transition: 1, status: 'on' }, {}]]);
  });

  it('returns the same function in each render', async () => {
    const status = drawStatus();
    const { setValue } = status.result;
    await changeAndDraw(() => home.report('lamp', { status: 'on' }));
    expect(status.result.value).toBe('on');
    expect(status.result.setValue).toBe(setValue);
  });
});

it('useDeviceStateSelector causes no render if an equal value is reported', async () => {
  const brightness = drawHook(home, () => useDeviceStateSelector('lamp', BrightnessTraitId));
  await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 } }));
  const { renders } = brightness;

  await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 }, status: 'on' }));

  expect(brightness.result).toEqual({ percentage: 50 });
  expect(brightness.renders).toBe(renders);
});

describe('useDeviceStateSetter', () => {
  it('lets a single command override the control’s options', async () => {
    const options = { transitionTime: 1, isOptimisticOnly: true };
    const setter = drawHook(home, () => useDeviceStateSetter('lamp', StatusTraitId, options));

    await setter.result('on', undefined, { transitionTime: 2 });

    expect(home.takeSent()).toEqual([
      ['lamp', { type: 'request', status: 'on' }, { transitionTime: 2, isOptimisticOnly: true }],
    ]);
  });

  it('sends nothing without a device', async () => {
    const setter = drawHook(home, () => useDeviceStateSetter(undefined, StatusTraitId));
    expect(await setter.result('on')).toBeUndefined();
    expect(home.takeSent()).toEqual([]);
  });
});
