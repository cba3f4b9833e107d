import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { ColorTemperatureGroup } from './ColorTemperatureControls';

// A normal lamp can show whites from 2700 to 6500 K, and a vintage lamp from 2000 to 5000 K.
const normal = { productId: ProductIds.E27 };
const vintage = { productId: ProductIds.G95 };

let home: TestControls;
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

it('the slider of a group shows the mean white in the range of all its lamps', async () => {
  home.addDevice('normal', { mode: 'cct', temperature: 3000 }, normal);
  home.addDevice('vintage', { mode: 'cct', temperature: 4000 }, vintage);
  home.addGroup('group', ['normal', 'vintage']);
  await expectSlider({ value: 3500, min: 2700, max: 5000 });
});

it('the slider of vintage lamps has their range', async () => {
  home.addDevice('vintage', { mode: 'cct', temperature: 2200 }, vintage);
  home.addGroup('group', ['vintage']);
  await expectSlider({ value: 2200, min: 2000, max: 5000 });
});

it('the slider of a group counts a lamp that has reported no white as 2700 K', async () => {
  home.addDevice('reporting', { mode: 'cct', temperature: 3700 }, normal);
  home.addDevice('silent', { mode: 'cct' }, normal);
  home.addGroup('group', ['reporting', 'silent']);
  await expectSlider({ value: 3200, min: 2700, max: 6500 });
});
