import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createAirPurifier, createVacuum } from '#/devices/testing/deviceRecords';
import { AirPuvraDefault } from '../appliances/applianceHomeWidgets';
import { DeviceDetailHeader } from '../detail/header/DeviceDetailHeader';
import { takeRequests } from '../testing/requests';
import { GroupTile } from './GroupTile';
import { VacuumTile } from './VacuumTile';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the tile of an air purifier', () => {
  // Levels of `aqi`, the quality of the air.
  const MODERATE = 2;
  const UNKNOWN_LEVEL = 4;
  const purifier = createAirPurifier('purifier', { name: 'Purifier' });

  it.each([
    ['unknown', UNKNOWN_LEVEL],
    ['missing', undefined],
  ])('shows no air quality if the level is %s, without moving the name', async (_, aqi) => {
    home.addDevice('purifier', { status: 'on', aqi: MODERATE }, purifier);
    home.show(<AirPuvraDefault entity={purifier} />);
    await expect.element(page.getByText('Moderate pollution')).toBeVisible();
    const topOfName = () => page.getByText('Purifier').element().getBoundingClientRect().top;
    const topBefore = topOfName();

    home.report('purifier', { aqi });

    const textOfTile = () => document.getElementById('root')?.textContent;
    await expect.poll(textOfTile).toBe('Purifier'); // only the name
    expect(topOfName()).toBe(topBefore);
  });

  it('can have a second tile next to it, which opens and switches only the light', async () => {
    const withSeparateLight = { ...purifier, separateDeviceEnabled: true };
    home.addDevice('purifier', { status: 'on', les: 'on' }, withSeparateLight); // "les" is the light
    const open = vi.fn();
    home.show(<AirPuvraDefault entity={withSeparateLight} navigateToDetails={open} />);
    const tiles = page.getByRole('button', { name: 'Purifier', exact: true });
    const tileOfPurifier = tiles.first();
    const tileOfLight = tiles.last();
    const awayFromSwitch = { position: { x: 100, y: 10 } }; // pixels from the tile's top left corner

    await tileOfPurifier.click(awayFromSwitch);
    await tileOfLight.click(awayFromSwitch);
    expect(open.mock.calls).toEqual([['airpurifier'], ['light']]);

    const switchOfLight = page.getByRole('switch').last();
    await switchOfLight.click();
    expect(takeRequests(home)).toEqual([{ to: 'purifier', les: 'off' }]);
  });
});

test('a purifier shows its air quality only while it is within reach, on its tile and on its screen', async () => {
  const purifier = createAirPurifier('purifier', { name: 'Purifier' });
  const goodAir = { aqi: 0, aqi_num: 12 };
  home.addDevice('purifier', { status: 'on', ...goodAir }, purifier);
  /** Shows the tile, and the header of the screen. The tile finds the connection status in the store. */
  const show = (connectionStatus: 'connected' | 'unreachable') =>
    home.show(
      <>
        <AirPuvraDefault entity={purifier} />
        <DeviceDetailHeader device={purifier} connectionStatus={connectionStatus} />
      </>,
    );
  show('connected');
  await expect.poll(() => page.getByText('Good air quality').elements()).toHaveLength(2);
  await expect.element(page.getByText('12 µg/m3')).toBeVisible();

  home.connect('purifier', { status: 'unreachable' });
  show('unreachable');

  await expect.element(page.getByText('Good air quality')).not.toBeInTheDocument();
  await expect.element(page.getByText('12 µg/m3')).not.toBeInTheDocument();
  const disabledSwitches = '[role=switch][aria-label=Purifier][aria-disabled=true]';
  await expect.poll(() => document.querySelectorAll(disabledSwitches)).toHaveLength(2);
});

describe('the tile of a vacuum', () => {
  const CHARGING = 11;
  const SEND_TO_DOCK = 9;
  const vacuum = createVacuum('vacuum', { name: 'Vacuum' });
  beforeEach(() => {
    home.addDevice('vacuum', { battery: 62, workingstatus: CHARGING }, vacuum);
    home.show(<VacuumTile entity={vacuum} />);
  });

  it('always shows the battery, but its activity only while it is within reach', async () => {
    await expect.element(page.getByText('62 %', { exact: true })).toBeVisible();
    await expect.element(page.getByText('Charging')).toBeVisible();

    home.connect('vacuum', { status: 'unreachable' });

    await expect.element(page.getByText('Charging')).not.toBeInTheDocument();
    await expect.element(page.getByText('62 %', { exact: true })).toBeVisible();
  });

  it('has a button that appears with the focus and sends the vacuum to its dock', async () => {
    await expect.element(page.getByText('Charging')).toBeVisible();
    const hiddenButton = document.querySelector<HTMLElement>('[aria-label="Dock"]')!;
    hiddenButton.focus();

    await page.getByRole('button', { name: 'Dock' }).click();

    expect(takeRequests(home)).toEqual([{ to: 'vacuum', workingmode: SEND_TO_DOCK }]);
  });
});

describe('the tile of a group of vacuums', () => {
  it('opens the group when its battery level is pressed', async () => {
    home.addDevice('vacuum', { battery: 62 }, createVacuum('vacuum'));
    home.addGroup('Cleaners', ['vacuum']);
    const open = vi.fn();
    home.show(<GroupTile group={home.store.getState().deviceGroups.list[0]!} onPress={open} />);
    await expect.element(page.getByText('62 %')).toBeVisible();

    // `force` is needed because the text belongs to a larger button, the tile.
    await page.getByText('62 %').click({ force: true });

    expect(open).toHaveBeenCalledOnce();
  });
});
