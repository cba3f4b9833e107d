import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { GroupTile } from './GroupTile';
import { getPictureColors } from './testing/getPictureColors';

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

describe('the picture on the tile of a group', () => {
  it('has the colour of the lamps within reach, not of others', async () => {
    const redLight = { mode: 'rgb', color: { red: 255, green: 0, blue: 0 } };
    home.addDevice('near lamp', { status: 'off', ...redLight });
    home.addDevice('far lamp', { status: 'on', ...redLight });
    home.setConnection('far lamp', { status: 'offline' });
    home.show(<GroupTile group={home.addGroup('group', ['near lamp', 'far lamp'])} />);
    await expect.poll(getPictureColors).toEqual(['grey']);

    home.report('near lamp', { status: 'on' });
    await expect.poll(getPictureColors).toEqual(['red']);
  });

  it('is light grey if the light is white', async () => {
    home.addDevice('lamp', { status: 'on', mode: 'cct', temperature: 6500 });

    home.show(<GroupTile group={home.addGroup('group', ['lamp'])} />);

    await expect.poll(getPictureColors).toEqual(['light grey']);
  });
});

it('the tile of a group of vacuums opens the group even if the press hits the battery level', async () => {
  home.addDevice('vacuum', { battery: 62 }, { productId: ProductIds.ZR2 });
  const open = vi.fn();
  home.show(<GroupTile group={home.addGroup('group', ['vacuum'])} onPress={open} />);
  await expect.element(page.getByText('62 %')).toBeVisible();

  // `force` is needed because the text belongs to a larger button, the tile.
  await page.getByText('62 %').click({ force: true });

  expect(open).toHaveBeenCalledOnce();
});
