import { beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { BrightnessTraitId, StatusTraitId } from '#/devices/products/traitIds';
import { drawHook } from './testing/drawHook';
import { openTestControls } from './testing/openTestControls';
import { useDeviceState, useDeviceStateSelector, useDeviceStateSetter } from './useDeviceState';

// Controls read and set a single value of their device with these hooks, such as its status or brightness.

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', {});
});

describe('the status of a lamp', () => {
  it('is the default until the lamp reports one', () => {
    const control = drawStatusControl();
    expect(control.result.status).toBe('the default');
  });

  it('is what the lamp reports, even if that is a falsy value', async () => {
    const control = drawStatusControl();
    await changeAndDraw(() => home.report('lamp', { status: 0 }));
    expect(control.result.status).toBe(0);
  });

  it('can be set together with additional fields', async () => {
    const control = drawStatusControl();
    await control.result.setStatus('on', { brightness: { percentage: 50 } });
    expect(home.takeChanges()).toEqual([{ to: 'lamp', status: 'on', brightness: { percentage: 50 } }]);
  });

  it('comes with its message key, which is the name of its field in messages to the lamp', () => {
    const control = drawStatusControl();
    expect(control.result).toMatchObject({ status: 'the default', messageKey: 'status' });
  });
});

describe('a control that reads and sets the status', () => {
  it('gets the same function for setting the status with each report, so that its buttons aren’t rendered again', async () => {
    const control = drawStatusControl();
    const { setStatus } = control.result;

    await changeAndDraw(() => home.report('lamp', { status: 'on' }));

    expect(control.result.status).toBe('on');
    expect(control.result.setStatus).toBe(setStatus);
  });
});

describe('a control that only reads the brightness', () => {
  it('isn’t rendered again if the lamp reports a new status with the same brightness', async () => {
    const control = drawHook(home, () => useDeviceStateSelector('lamp', BrightnessTraitId));
    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 } }));
    const { renders } = control;

    await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 }, status: 'on' }));

    expect(control.result).toEqual({ percentage: 50 });
    expect(control.renders).toBe(renders);
  });
});

describe('a control that only sets the status', () => {
  it('can replace one of its usual options for a single command', async () => {
    const usualOptions = { transitionTime: 200, isOptimisticOnly: false };
    const setStatus = drawHook(home, () => useDeviceStateSetter('lamp', StatusTraitId, usualOptions)).result;

    const noAdditionalFields = undefined;
    await setStatus('on', noAdditionalFields, { transitionTime: 5000 });

    expect(home.takeChanges()).toEqual([
      { to: 'lamp', status: 'on', transitionTime: 5000, isOptimisticOnly: false },
    ]);
  });

  it('sends nothing without a device', async () => {
    const noDevice = undefined;
    const setStatus = drawHook(home, () => useDeviceStateSetter(noDevice, StatusTraitId)).result;
    expect(await setStatus('on')).toBeUndefined();
    expect(home.takeChanges()).toEqual([]);
  });
});

/** Draws a control that reads and sets the status of the lamp. */
function drawStatusControl() {
  return drawHook(home, () => {
    const [status, setStatus, messageKey] = useDeviceState<unknown>('lamp', StatusTraitId, 'the default');
    return { status, setStatus, messageKey };
  });
}
