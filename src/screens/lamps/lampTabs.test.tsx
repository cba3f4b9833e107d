import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { effectActions } from '#/devices/effects/effectsSlice';
import { LampDualColorWidget } from './LampDualColorWidget';

describe('the tabs of a lamp that plays an effect', () => {
  const NIGHT_LIGHT = 103; // the id of the effect
  const tab = (name: string) => page.getByRole('tab', { name });

  let home: TestControls;
  beforeEach(async () => {
    home = openTestControls();
    // "cmd" is the mode of a lamp that plays an effect.
    const lamp = home.addDevice('lamp', { status: 'on', mode: 'cmd', active_scene: String(NIGHT_LIGHT) });
    home.show(<LampDualColorWidget entity={lamp} />);
    await expect.element(tab('Effects')).toHaveAttribute('aria-selected', 'true');
  });

  it('stay on the effects when the effect is deleted, because the lamp still plays it', async () => {
    // A wrong tab would open in the first frame after the change. `changeAndDraw` waits for that frame.
    await changeAndDraw(() => home.store.dispatch(effectActions.deleteEffect(NIGHT_LIGHT)));

    await expect.element(page.getByRole('button', { name: 'Night Light' })).not.toBeInTheDocument();
    await expect.element(tab('Effects')).toHaveAttribute('aria-selected', 'true');
  });

  it('change to the colours when the lamp starts an effect of another account', async () => {
    const EFFECT_OF_OTHER_ACCOUNT = '77'; // not in the list of effects, so the first tab opens

    home.report('lamp', { active_scene: EFFECT_OF_OTHER_ACCOUNT });

    await expect.element(tab('Color')).toHaveAttribute('aria-selected', 'true');
  });
});
