import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ProductIds } from '#/core/productIds';
import { openTestControls, type TestControls } from '../testing/openTestControls';
import { StatusGroupControl } from './StatusGroupControl';

const { E27: LAMP, VANTERI_BLACK_SHIELD: SHIELD, AIR_PUVRA: PURIFIER, ZR2: VACUUM } = ProductIds;
const temp_fade = { in: 0, out: 0 }; // the fade times of the group, which only lights get

/** Shows whether the group is on, and switches all its devices. */
const button = page.getByRole('switch');

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

function showGroupButton(...devices: string[]): void {
  home.addGroup('group', devices);
  home.show(<StatusGroupControl entityId="group" connectionStatus="connected_with_warning" />);
}

describe('the button of a group switches all', () => {
  it('lamps off if any lamp is on', async () => {
    home.addDevice('first', { status: 'off' }, { productId: LAMP });
    home.addDevice('second', { status: 'on' }, { productId: LAMP });
    showGroupButton('first', 'second');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'first', status: 'off', temp_fade },
      { to: 'second', status: 'off', temp_fade },
    ]);
  });

  it('lamps on if no lamp has reported that it is on', async () => {
    home.addDevice('first', { status: 'off' }, { productId: LAMP });
    home.addDevice('second', {}, { productId: LAMP }); // has reported nothing
    showGroupButton('first', 'second');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'first', status: 'on', temp_fade },
      { to: 'second', status: 'on', temp_fade },
    ]);
  });

  it('air purifiers on if any purifier is off', async () => {
    home.addDevice('first', { status: 'on' }, { productId: PURIFIER });
    home.addDevice('second', { status: 'off' }, { productId: PURIFIER });
    showGroupButton('first', 'second');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'first', status: 'on' },
      { to: 'second', status: 'on' },
    ]);
  });

  it('air purifiers off if no purifier has reported that it is off', async () => {
    home.addDevice('first', { status: 'on' }, { productId: PURIFIER });
    home.addDevice('second', {}, { productId: PURIFIER }); // has reported nothing
    showGroupButton('first', 'second');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([
      { to: 'first', status: 'off' },
      { to: 'second', status: 'off' },
    ]);
  });
});

describe('a device out of reach doesn’t count, and gets no command:', () => {
  it('a group of LED shields is off if the only shield that is on is away', async () => {
    home.addDevice('near', { status: 'off' }, { productId: SHIELD });
    home.addDevice('away', { status: 'on' }, { productId: SHIELD });
    home.setConnection('away', { status: 'offline' });
    showGroupButton('near', 'away');
    await expect.element(button).not.toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'near', status: 'on', temp_fade }]);
  });

  it('a group of vacuums is on if the only vacuum that is off is away', async () => {
    home.addDevice('near', { cleaning: 'on' }, { productId: VACUUM });
    home.addDevice('away', { cleaning: 'off' }, { productId: VACUUM });
    home.setConnection('away', { status: 'offline' });
    showGroupButton('near', 'away');
    await expect.element(button).toBeChecked();

    await button.click();

    expect(home.takeSent()).toEqual([{ to: 'near', cleaning: 'off' }]);
  });
});
