import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { ColorTemperatureGroup } from './ColorTemperatureControls';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

async function expectSlider({ value, min, max }: { value: number; min: number; max: number }): Promise<void> {
  home.show(<ColorTemperatureGroup deviceGroupId="group" />);
  const slider = page.getByRole('slider');
  await expect.element(slider).toHaveAttribute('aria-valuenow', String(value));
  await expect.element(slider).toHaveAttribute('aria-valuemin', String(min));
  await expect.element(slider).toHaveAttribute('aria-valuemax', String(max));
}

it('the slider of a group shows the mean white, and the range that all its lamps support', async () => {
  home.addDevice('normal', { mode: 'cct', temperature: 3000 }, { productId: ProductIds.E27 });
  home.addDevice('vintage', { mode: 'cct', temperature: 4000 }, { productId: ProductIds.G95 });
  home.addGroup('group', ['normal', 'vintage']);
  await expectSlider({ value: 3500, min: 2700, max: 5000 });
});

it('the slider of vintage lamps has their range', async () => {
  home.addDevice('vintage', { mode: 'cct', temperature: 2200 }, { productId: ProductIds.G95 });
  home.addGroup('group', ['vintage']);
  await expectSlider({ value: 2200, min: 2000, max: 5000 });
});

it('a lamp that has reported no white counts as 2700 K', async () => {
  home.addDevice('normal', { mode: 'cct', temperature: 4000 }, { productId: ProductIds.E27 });
  home.addDevice('silent', { mode: 'cct' }, { productId: ProductIds.E14 });
  home.addGroup('group', ['normal', 'silent']);
  await expectSlider({ value: 3350, min: 2700, max: 6500 });
});
