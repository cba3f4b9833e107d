import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { DeviceGroupDetailsScreen } from '../detail/DeviceGroupDetailsScreen';
import { takeRequests } from '../testing/requests';
import { registerWidgets } from '../widgets/widgetRegistry';
import { lampWidgets } from './lampWidgets';

registerWidgets(lampWidgets);

const whiteLamp = { productId: ProductIds.E27 };
const vintageLamp = { productId: ProductIds.G95 };
const vacuum = { productId: ProductIds.ZR2 };
/** A picture frame with coloured LEDs and a logo. */
const ledShield = { productId: ProductIds.VANTERI_BLACK_SHIELD };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

async function openGroup(name: string, devices: string[]) {
  home.addGroup(name, devices);
  const screens = { Home: EmptyScreen, [RoomRoute.DEVICE_GROUP_DETAILS]: DeviceGroupDetailsScreen };
  await showScreens(home, screens);
  navigate(RoomRoute.DEVICE_GROUP_DETAILS, { entityId: name });
}

const takeOffline = (device: string) => home.connect(device, { status: 'offline' });

it('a group has only a power switch if its lights have nothing else in common', async () => {
  home.addDevice('white lamp', { status: 'off' }, whiteLamp); // can't show colours
  home.addDevice('shield', { status: 'off' }, ledShield); // can't show white
  await openGroup('Mixed', ['white lamp', 'shield']);

  await page.getByRole('switch', { name: 'Mixed' }).click();

  expect(takeRequests(home)).toMatchObject([
    { to: 'white lamp', status: 'on' },
    { to: 'shield', status: 'on' },
  ]);
  expect(listControls()).toEqual(['back button', 'Name textarea', 'Mixed switch']);
  expect(document.getElementById('root')!.textContent).toBe('Mixed'); // no message either
});

describe('a group of a vintage lamp and a vacuum', () => {
  beforeEach(async () => {
    home.addDevice('vacuum', {}, vacuum);
    home.addDevice('lamp', { mode: 'cct' }, vintageLamp);
    await openGroup('Study', ['vacuum', 'lamp']);
  });

  const whites = page.getByRole('slider', { name: 'Whites' });

  it('has the lamp’s slider for whites, which begins at 2000 kelvin', async () => {
    await expect.element(whites).toHaveAttribute('aria-valuemin', '2000');
  });

  it('has the preset "Warm", which only vintage lamps have', async () => {
    const buttonForPresets = page.getByRole('button', { name: 'switch view' });

    await buttonForPresets.click();

    await expect.element(page.getByRole('button', { name: 'Warm' })).toBeVisible();
  });

  it('has no controls for lamps while the lamp is offline', async () => {
    await expect.element(whites).toBeVisible();

    takeOffline('lamp');

    await expect.element(whites).not.toBeInTheDocument();
    expect(page.getByRole('tab').elements()).toEqual([]);
  });
});

describe('a group in which only the shield is on', () => {
  const logos = () => document.querySelectorAll('img[src*=logo]');
  beforeEach(async () => {
    home.addDevice('lamp', { status: 'off' });
    home.addDevice('shield', { status: 'on' }, ledShield);
    await openGroup('Hall', ['lamp', 'shield']);
    await expect.poll(logos).toHaveLength(1);
  });

  it('hides the shield’s glowing logo when the lamp is switched on, and the shield off', async () => {
    home.report('lamp', { status: 'on' });
    home.report('shield', { status: 'off' });

    await expect.poll(logos).toHaveLength(0);
  });

  it('hides the shield’s glowing logo when the shield goes offline', async () => {
    takeOffline('shield');

    await expect.poll(logos).toHaveLength(0);
  });
});

/** Returns the names and kinds of everything that can be pressed or moved, from top to bottom. */
function listControls() {
  const elements = [...document.querySelectorAll<HTMLElement>('#root *')];
  const controls = elements.filter(({ tabIndex }) => tabIndex >= 0);
  return controls.map(({ ariaLabel, role, localName }) => `${ariaLabel} ${role ?? localName}`);
}
