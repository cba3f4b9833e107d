import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { AirPUvraGroupProvider } from '../airPuvraContext';
import { AirPuvraGroupPowerPanel } from './PowerPanel';

test('a group shows a mode only while all its purifiers are in that mode', async () => {
  const home = openTestControls();
  const gustMode = { status: 'on', mode: 'general', run_mode: 0, p_level: 2 }; // the second level of the fan
  const sleepMode = { run_mode: 1 };
  home.addDevice('kitchen', gustMode, { productId: ProductIds.AIR_PUVRA });
  home.addDevice('bedroom', gustMode, { productId: ProductIds.AIR_PUVRA });
  const group = home.addGroup('Purifiers', ['kitchen', 'bedroom']);
  home.show(
    <AirPUvraGroupProvider entity={group}>
      <AirPuvraGroupPowerPanel />
    </AirPUvraGroupProvider>,
  );
  await expect.element(page.getByText('Gust mode')).toBeVisible();

  home.report('bedroom', sleepMode);

  await expect.element(page.getByText('Gust mode')).not.toBeInTheDocument();
  await expect.element(page.getByText('Purifiers')).toBeVisible();
});
