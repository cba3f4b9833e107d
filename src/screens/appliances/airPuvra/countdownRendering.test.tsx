import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { airPuvraScenarios } from '#/devices/effects/airPuvraScenarios';
import { effectActions } from '#/devices/effects/effectsSlice';
import { ListItem } from '#/ui/ListItem';
import { AirPuvraAllControlWidget } from './AirPuvraAllControlWidget';

vi.mock('#/ui/ListItem', { spy: true }); // records when a row is rendered

// If all rows were rendered every second, phones would be slow.
it('the list of scenarios counts down without rendering its rows again', async () => {
  const NOW = 1_800_000_000; // in seconds
  vi.setSystemTime(NOW * 1000); // Only the date stands still. Timers go on.
  onTestFinished(() => void vi.useRealTimers());
  const home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  home.store.dispatch(effectActions.updateEffect({ id: 204, running_until: NOW + 600 }));
  const playing = { status: 'on', mode: 'scenario', active_scene: '204' };
  const purifier = home.addDevice('purifier', playing, { productId: ProductIds.AIR_PUVRA });
  home.show(<AirPuvraAllControlWidget entity={purifier} />);
  await page.getByRole('tab', { name: 'Scenes' }).click();
  await expect.element(page.getByText('10:00 min.')).toBeVisible();
  expect(ListItem).toHaveBeenCalled();
  vi.mocked(ListItem).mockClear();

  vi.setSystemTime((NOW + 1) * 1000);
  await expect.element(page.getByText('09:59 min.')).toBeVisible();

  expect(ListItem).not.toHaveBeenCalled();
});
