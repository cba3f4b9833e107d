import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { registerWidgets } from '../widgets/widgetRegistry';
import { lampWidgets } from './lampWidgets';

registerWidgets(lampWidgets); // the controls on the screen of a group

const groupSwitch = page.getByRole('switch', { name: 'Hall' });

/** The controls of a group that offers only its switch: the back button, the field for the group's name, and the switch. */
const ONLY_SWITCH = ['back', 'Name', 'Hall'];

let home: TestControls;
beforeEach(() => {
  home = openTestControls();
});

/** Creates a group with the name "Hall", and opens its screen. */
function openGroup(...devices: string[]) {
  home.addGroup('Hall', devices);
  const screens = { [RoomRoute.DEVICE_GROUP_DETAILS]: <DeviceGroupDetailsScreen /> };
  return showScreens(home, screens, { params: { entityId: 'Hall' } });
}

// A group has only the controls that all its lights have in common.
describe('a group of a white lamp and an LED shield, which can only show colours,', () => {
  beforeEach(async () => {
    home.addDevice('white lamp', { status: 'on' }, { productId: ProductIds.E27 });
    home.addDevice('shield', { status: 'on' }, { productId: ProductIds.VANTERI_BLACK_SHIELD });
    await openGroup('white lamp', 'shield');
    await expect.element(groupSwitch).toBeChecked();
  });

  it('has a switch for both', async () => {
    await groupSwitch.click();

    expect(home.takeSent()).toMatchObject([
      { to: 'white lamp', status: 'off' },
      { to: 'shield', status: 'off' },
    ]);
  });

  it('has no other controls, and no error message about that', () => {
    expect(findControls()).toEqual(ONLY_SWITCH);
    expect(document.getElementById('root')!.textContent).toBe('Hall');
  });
});

it('a group of a colour lamp and an LED shield shows the glowing logo of the shield', async () => {
  home.addDevice('lamp', { status: 'on' });
  home.addDevice('shield', { status: 'on' }, { productId: ProductIds.VANTERI_BLACK_SHIELD });

  await openGroup('lamp', 'shield');

  await expect.poll(() => document.querySelector('img[src*=logo]')).not.toBeNull(); // the glow is a picture of the logo
});

// In a group with lights, other devices have no influence on the controls.
describe('a group of a vintage lamp and a vacuum', () => {
  const whites = page.getByRole('slider', { name: 'Whites' });
  beforeEach(async () => {
    home.addDevice('vacuum', {}, { productId: ProductIds.ZR2 });
    const showingWhite = { mode: 'cct' };
    home.addDevice('vintage lamp', showingWhite, { productId: ProductIds.G95 });
    await openGroup('vacuum', 'vintage lamp');
  });

  it('has the lamp’s slider for whites, which begins at 2000 kelvin', async () => {
    await expect.element(whites).toHaveAttribute('aria-valuemin', '2000');
  });

  it('has the preset "Warm", which only vintage lamps have', async () => {
    await page.getByRole('button', { name: 'switch view' }).click(); // replaces the sliders by presets

    await expect.element(page.getByRole('button', { name: 'Warm' })).toBeVisible();
  });

  it('has only its switch while the lamp is offline', async () => {
    await expect.element(whites).toBeVisible();

    home.setConnection('vintage lamp', { status: 'offline' });

    await expect.element(whites).not.toBeInTheDocument();
    expect(findControls()).toEqual(ONLY_SWITCH);
  });
});

/** Returns the names of all controls on the screen. */
function findControls() {
  const elements = [...document.querySelectorAll<HTMLElement>('#root *')];
  return elements
    .filter(({ tabIndex }) => tabIndex >= 0)
    .map(({ ariaLabel, textContent }) => ariaLabel ?? textContent);
}
