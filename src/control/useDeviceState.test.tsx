import { beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId, StatusTraitId } from '#/devices/products/traitIds';
import { drawHook } from './testing/drawHook';
import { openTestControls, type TestControls } from './testing/openTestControls';
import { useDeviceState, useDeviceStateSelector, useDeviceStateSetter } from './useDeviceState';

// Buttons and sliders read and set a single value of their device with these hooks. A trait id says which value that is.

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', {});
});

function useLampStatus() {
  const defaultStatus: unknown = 'the default';
  const [status, setStatus] = useDeviceState('lamp', StatusTraitId, defaultStatus);
  return { status, setStatus };
}

describe('useDeviceState', () => {
  it('returns the default until the lamp reports a status', () => {
    const hook = drawHook(home, useLampStatus);
    expect(hook.result.status).toBe('the default');
  });

  it('returns what the lamp reports, even if that is a falsy value', async () => {
    const hook = drawHook(home, useLampStatus);
    await changeAndDraw(() => home.report('lamp', { status: 0 }));
    expect(hook.result.status).toBe(0);
  });

  it('sets the status, and more values in the same message', async () => {
    const hook = drawHook(home, useLampStatus);
    await hook.result.setStatus('on', { level: 2 });
    expect(home.takeSent()).toEqual([{ to: 'lamp', status: 'on', level: 2 }]);
  });

  // A new function would render all buttons again.
  it('returns the same function after each report', async () => {
    const hook = drawHook(home, useLampStatus);
    const { setStatus } = hook.result;

    await changeAndDraw(() => home.report('lamp', { status: 'on' }));

    expect(hook.result.status).toBe('on');
    expect(hook.result.setStatus).toBe(setStatus);
  });
});

describe('useDeviceStateSelector, which only reads a value,', () => {
  it('causes no render if the lamp reports the same brightness again', async () => {
    const hook = drawHook(home, () => useDeviceStateSelector('lamp', BrightnessTraitId));
    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 } }));
    const { renders } = hook;

    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 }, status: 'on' }));

    expect(hook.result).toEqual({ percentage: 50 });
    expect(hook.renders).toBe(renders);
  });
});

describe('useDeviceStateSetter, which only sets a value,', () => {
  it('can replace one of the usual options', async () => {
    const usualOptions = { transitionTime: 200, isOptimisticOnly: false };
    const setStatus = drawHook(home, () => useDeviceStateSetter('lamp', StatusTraitId, usualOptions)).result;

    const noMoreValues = {};
    await setStatus('on', noMoreValues, { transitionTime: 5000 });

    expect(home.takeSent()).toEqual([
      { to: 'lamp', status: 'on', transitionTime: 5000, isOptimisticOnly: false },
    ]);
  });

  it('sends nothing without a device', async () => {
    const noDevice = undefined;
    const setStatus = drawHook(home, () => useDeviceStateSetter(noDevice, StatusTraitId)).result;

    expect(await setStatus('on')).toBeUndefined();
    expect(home.takeSent()).toEqual([]);
  });
});
