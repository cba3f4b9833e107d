import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { ConnectionStatus } from '#/communication/connections/connection';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { AirPuvraDefault } from '../appliances/applianceHomeWidgets';
import { DeviceDetailHeader } from '../detail/header/DeviceDetailHeader';
import { GroupTile } from './GroupTile';
import { VacuumTile } from './VacuumTile';

vi.mock('#/communication/cloud/socket/socket');

test('a purifier shows the air quality, and nothing if the level is unknown', async () => {
  const home = openTestControls();
  const entity = { localDeviceId: 'p', productId: ProductIds.AIR_PUVRA, name: 'Purifier' };
  home.addDevice('p', { status: 'on', aqi: 2 }, entity);
  home.show(<AirPuvraDefault entity={entity} />);
  await expect.element(page.getByText('Moderate pollution')).toBeVisible();
  const getNameTop = () => page.getByText('Purifier').element().getBoundingClientRect().top;
  const top = getNameTop();
  for (const aqi of [4, undefined]) {
    home.report('p', { aqi });
    await expect.poll(() => document.getElementById('root')?.textContent).toBe('Purifier');
  }
  expect(getNameTop(), 'the name stays where it is').toBe(top);
});

test('an unreachable purifier shows no air quality, neither on its tile nor on its screen', async () => {
  const home = openTestControls();
  const device = { localDeviceId: 'p', productId: ProductIds.AIR_PUVRA, name: 'Purifier' };
  home.addDevice('p', { status: 'on', aqi: 0, aqi_num: 12 }, device);
  const show = (connectionStatus: ConnectionStatus) =>
    home.show(
      <>
        <AirPuvraDefault entity={device} />
        <DeviceDetailHeader device={device} connectionStatus={connectionStatus} />
      </>,
    );
  show('connected');
  await expect.poll(() => page.getByText('Good air quality').elements().length).toBe(2);
  home.connect('p', { status: 'unreachable' });
  show('unreachable');
  await expect.element(page.getByText('Good air quality')).not.toBeInTheDocument();
  await expect.element(page.getByText('12 µg/m3')).not.toBeInTheDocument();
  const signs = () => document.querySelectorAll('[role=switch][aria-label=Purifier][aria-disabled=true]');
  await expect.poll(() => signs().length).toBe(2);
});

test('the light of a purifier can have a separate tile, which switches only the light', async () => {
  const home = openTestControls();
  const entity = {
    localDeviceId: 'p',
    productId: ProductIds.AIR_PUVRA,
    name: 'Purifier',
    separateDeviceEnabled: true,
  };
  home.addDevice('p', { status: 'on', les: 'on' }, entity);
  const open = vi.fn();
  home.show(<AirPuvraDefault entity={entity} navigateToDetails={open} />);

  const tiles = page.getByRole('button', { name: 'Purifier', exact: true });
  await tiles.nth(0).click({ position: { x: 100, y: 10 } });
  await tiles.nth(1).click({ position: { x: 100, y: 10 } });
  expect(open.mock.calls).toEqual([['airpurifier'], ['light']]);
  await page.getByRole('switch').nth(1).click();
  expect(home.takeSent().map(([, message]) => message)).toEqual([{ type: 'request', les: 'off' }]);
});

test('a vacuum shows its battery and, while it is connected, its activity, and has a hidden dock button', async () => {
  const home = openTestControls();
  const entity = { localDeviceId: 'v', productId: ProductIds.ZR2, name: 'Vacuum' };
  home.addDevice('v', { battery: 62, workingstatus: 11 }, entity);
  home.show(<VacuumTile entity={entity} />);
  await expect.element(page.getByText('62 %', { exact: true })).toBeVisible();
  await expect.element(page.getByText('Charging')).toBeVisible();

  (document.querySelector('[aria-label="Dock"]') as HTMLElement).focus();
  await page.getByRole('button', { name: 'Dock' }).click();
  expect(home.takeSent().map(([, message]) => message)).toEqual([{ type: 'request', workingmode: 9 }]);

  home.connect('v', { status: 'unreachable' });
  await expect.element(page.getByText('Charging')).not.toBeInTheDocument();
  await expect.element(page.getByText('62 %', { exact: true })).toBeVisible();
});

test('pressing the battery level of a group of vacuums opens the group', async () => {
  const home = openTestControls();
  home.addDevice('v', { battery: 62 }, { productId: ProductIds.ZR2 });
  home.addGroup('Cleaners', ['v']);
  const open = vi.fn();
  home.show(<GroupTile group={home.store.getState().deviceGroups.list[0]!} onPress={open} />);
  await expect.element(page.getByText('62 %')).toBeVisible();
  await page.getByText('62 %').click({ force: true });
  expect(open).toHaveBeenCalledOnce();
});
