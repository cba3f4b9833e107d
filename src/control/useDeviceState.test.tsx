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

describe('the status of a lamp', () => {
  it('is the default until the lamp reports one', () => {
    const status = drawStatus();
    expect(status.result.value).toBe('the default');
  });

  it('is what the lamp reports, even if that is 0', async () => {
    const status = drawStatus();
    await changeAndDraw(() => home.report('lamp', { status: 0 }));
    expect(status.result.value).toBe(0);
  });

  it('is called "status" in messages', () => {
    expect(drawStatus().result.messageKey).toBe('status');
  });

  it('can be set together with additional fields', async () => {
    const status = drawStatus();
    await status.result.setValue('on', { brightness: { percentage: 50 } });
    expect(home.takeChanges()).toEqual([{ to: 'lamp', status: 'on', brightness: { percentage: 50 } }]);
  });

  // If the function changed, all controls that use it would be rendered with each report.
  it('is always set by the same function, even after another report', async () => {
    const status = drawStatus();
    const { setValue } = status.result;
    await changeAndDraw(() => home.report('lamp', { status: 'on' }));
    expect(status.result.value).toBe('on'); // rendered again
    expect(status.result.setValue).toBe(setValue);
  });
});

it('a component that only reads the brightness isn’t rendered again for an unchanged brightness', async () => {
  const brightness = drawHook(home, () => useDeviceStateSelector('lamp', BrightnessTraitId));
  await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 } }));
  const { renders } = brightness;

  await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 50 }, status: 'on' }));

  expect(brightness.result).toEqual({ percentage: 50 });
  expect(brightness.renders).toBe(renders);
});

describe('a control that only sets the status', () => {
  it('can replace one of its usual options for a single command', async () => {
    const usualOptions = { transitionTime: 200, disableOnErrorDisconnection: true };
    const setStatus = drawHook(home, () => useDeviceStateSetter('lamp', StatusTraitId, usualOptions)).result;

    const noAdditionalFields = undefined;
    const optionsOfThisCommand = { transitionTime: 5000 };
    await setStatus('on', noAdditionalFields, optionsOfThisCommand);

    expect(home.takeChanges()).toEqual([
      { to: 'lamp', status: 'on', transitionTime: 5000, disableOnErrorDisconnection: true },
    ]);
  });

  it('sends nothing without a device', async () => {
    const noDevice = undefined;
    const setStatus = drawHook(home, () => useDeviceStateSetter(noDevice, StatusTraitId)).result;
    expect(await setStatus('on')).toBeUndefined();
    expect(home.takeChanges()).toEqual([]);
  });
});

/** Draws a component that reads and sets the status of the lamp. */
function drawStatus() {
  return drawHook(home, () => {
    const [value, setValue, messageKey] = useDeviceState<unknown>('lamp', StatusTraitId, 'the default');
    return { value, setValue, messageKey };
  });
}
