import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { openTestControls } from '../testing/openTestControls';
import { BrightnessControl } from './BrightnessControl';
import { getChangedPresets } from './testing/changedPresets';

// A lamp that is on at 0 percent looks broken, so the app sets it to 1 percent as soon as it is connected.

const slider = page.getByRole('slider');

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', { mode: 'cct', temperature: 3000, brightness: { percentage: 0 } });
  home.connect('lamp', { status: 'connecting' });
  home.show(<BrightnessControl localDeviceId="lamp" />);
  await expect.element(slider).toBeVisible();
});

async function finishConnecting(): Promise<void> {
  await changeAndDraw(() => home.connect('lamp'));
  await expect.element(slider).not.toHaveAttribute('aria-disabled');
}

it('a lamp at 0 percent is shown at 1 percent', async () => {
  await expect.element(slider).toHaveTextContent('1%');
});

it('a lamp at 0 percent is set to 1 percent once it is connected', async () => {
  expect(home.takeChanges()).toEqual([]);

  await finishConnecting();

  expect(home.takeChanges()).toEqual([{ to: 'lamp', brightness: { percentage: 1 }, transitionTime: 200 }]);
});

it('a lamp that reports 0 percent again is not set again', async () => {
  await finishConnecting();
  home.takeChanges();

  await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 0 }, status: 'on' }));

  expect(home.takeChanges()).toEqual([]);
});

// Presets only store the brightness that the user sets.
it('the presets of a lamp at 0 percent don’t change', async () => {
  await finishConnecting();
  await changeAndDraw(() => home.report('lamp', { brightness: { percentage: 0 }, status: 'on' }));

  expect(getChangedPresets()).toEqual({});
});
