import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { AirPuvraTile } from './AirPuvraTile';

// The light of a purifier can have a tile of its own. `applianceHomeWidgets.test.tsx` tests that tile.

const AIR_PURIFIER = { name: 'Purifier', productId: ProductIds.AIR_PUVRA };

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

it.each([
  ['no air quality', { aqi: undefined }],
  ['an air quality that the app doesn’t know', { aqi: 4 }], // it knows 0 to 3
])('the layout of the tile stays the same when the purifier reports %s', async (_, report) => {
  const purifier = home.addDevice('purifier', { status: 'on', aqi: 2 }, AIR_PURIFIER);
  home.show(<AirPuvraTile entity={purifier} />);
  const name = page.getByText('Purifier');
  const airQualityBelowName = page.getByText('Moderate pollution');
  await expect.element(airQualityBelowName).toBeVisible();
  const topOfName = name.element().getBoundingClientRect().top;

  home.report('purifier', report);

  await expect.element(airQualityBelowName).not.toBeInTheDocument();
  expect(document.getElementById('root')!.textContent).toBe('Purifier'); // the line below the name is empty,
  expect(name.element().getBoundingClientRect().top).toBe(topOfName); // but takes up as much space as before
});

it('when a purifier gets out of reach, its tile has a disabled switch and no air quality', async () => {
  const purifier = home.addDevice('purifier', { status: 'on', aqi: 0 }, AIR_PURIFIER);
  home.show(<AirPuvraTile entity={purifier} />);
  await expect.element(page.getByText('Good air quality')).toBeVisible();
  await expect.element(page.getByRole('switch')).toBeEnabled();

  home.setConnection('purifier', { status: 'unreachable' });

  await expect.element(page.getByRole('switch')).toBeDisabled();
  await expect.element(page.getByText('Good air quality')).not.toBeInTheDocument();
});
