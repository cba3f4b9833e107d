import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

/** Shows whether the group is on, and switches all its devices. */
const button = page.getByRole('switch');

function showGroupButton(...devices: string[]): void {
  home.addGroup('group', devices);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

describe('a group of lights', () => {
  const temp_fade = { in: 0, out: 0 }; // the fade times of the group, which only lights get

  it('is on if any lamp is on, so its button switches all lamps off', async () => {
    home.addDevice('first', { status: 'off' });
    home.addDevice('second', { status: 'on' });
    showGroupButton('first', 'second');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'first', status: 'off', temp_fade },
      { to: 'second', status: 'off', temp_fade },
    ]);
  });

  it('is off if the only LED shield that is on is out of reach', async () => {
    const productId = ProductIds.VANTERI_BLACK_SHIELD;
    home.addDevice('near', { status: 'off' }, { productId });
    home.addDevice('away', { status: 'on' }, { productId });
    home.setConnection('away', { status: 'offline' });
    showGroupButton('near', 'away');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'near', status: 'on', temp_fade }]);
  });

  it('also switches a lamp that has reported nothing', async () => {
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('silent', {});
    showGroupButton('lamp', 'silent');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'lamp', status: 'on', temp_fade },
      { to: 'silent', status: 'on', temp_fade },
    ]);
  });
});

describe('a group of appliances', () => {
  it('is off if any air purifier is off, so its button switches all purifiers on', async () => {
    const productId = ProductIds.AIR_PUVRA;
    home.addDevice('first', { status: 'on' }, { productId });
    home.addDevice('second', { status: 'off' }, { productId });
    showGroupButton('first', 'second');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'first', status: 'on' },
      { to: 'second', status: 'on' },
    ]);
  });

  it('is on if the only vacuum that is off is out of reach', async () => {
    const productId = ProductIds.ZR2;
    home.addDevice('near', { cleaning: 'on' }, { productId });
    home.addDevice('away', { cleaning: 'off' }, { productId });
    home.setConnection('away', { status: 'offline' });
    showGroupButton('near', 'away');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'near', cleaning: 'off' }]);
  });

  it('also switches an air purifier that has reported nothing', async () => {
    const productId = ProductIds.AIR_PUVRA;
    home.addDevice('purifier', { status: 'on' }, { productId });
    home.addDevice('silent', {}, { productId });
    showGroupButton('purifier', 'silent');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'purifier', status: 'off' },
      { to: 'silent', status: 'off' },
    ]);
  });
});
