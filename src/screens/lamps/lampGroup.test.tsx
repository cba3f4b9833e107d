import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { registerWidgets } from '../widgets/widgetRegistry';
import { lampWidgets } from './lampWidgets';

registerWidgets(lampWidgets);

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

/** Creates a group with the name "Hall", and opens its screen. */
async function openGroup(...devices: string[]) {
  home.addGroup('Hall', devices);
  const route = RoomRoute.DEVICE_GROUP_DETAILS;
  await showScreens(home, { Home: EmptyScreen, [route]: DeviceGroupDetailsScreen });
  navigate(route, { entityId: 'Hall' });
}

// A group has only the controls that all its lights have in common.
describe('a group of a white lamp and a light that can only show colours', () => {
  const groupSwitch = page.getByRole('switch', { name: 'Hall' });
  beforeEach(async () => {
    home.addDevice('white lamp', { status: 'off' }, { productId: ProductIds.E27 });
    home.addDevice('colour light', { status: 'off' }, { productId: ProductIds.VANTERI_BLACK_SHIELD });
    await openGroup('white lamp', 'colour light');
  });

  it('has a switch for both', async () => {
    await groupSwitch.click();

    expect(home.takeSent()).toMatchObject([
      { to: 'white lamp', status: 'on' },
      { to: 'colour light', status: 'on' },
    ]);
  });

  it('has no other controls, because the two have nothing else in common', async () => {
    await groupSwitch.click(); // because there may be more controls while the lights are on

    expect(listControls()).toEqual(['button "back"', 'textarea "Name"', 'switch "Hall"']);
    expect(document.getElementById('root')!.textContent).toBe('Hall'); // no message either
  });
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
    expect(listControls()).toEqual(['button "back"', 'textarea "Name"', 'switch "Hall"']);
  });
});

/** Returns everything on the page that can be pressed or edited, from top to bottom. */
function listControls() {
  const elements = [...document.querySelectorAll<HTMLElement>('#root *')];
  const controls = elements.filter(({ tabIndex }) => tabIndex >= 0);
  return controls.map(({ role, localName, ariaLabel }) => `${role ?? localName} "${ariaLabel}"`);
}
