import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { openTestControls } from '#/control/testing/openTestControls';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { AirPuvraDefault as PurifierTile } from '../appliances/applianceHomeWidgets';
import { DeviceDetailHeader } from '../detail/header/DeviceDetailHeader';
import { takeRequests } from '../testing/requests';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

const purifier = createAirPurifier('purifier', { name: 'Purifier' });

// Reports of the air quality.
const goodAir = { aqi: 0 };
const moderatePollution = { aqi: 2 };
const unknownLevel = { aqi: 4 }; // the worst level is 3
const missingLevel = { aqi: undefined };

describe('the tile of an air purifier', () => {
  const topOfName = () => page.getByText('Purifier').element().getBoundingClientRect().top;
  const allTexts = () => document.getElementById('root')?.textContent;

  it.each([
    ['unknown', unknownLevel],
    ['missing', missingLevel],
  ])('keeps its name in place when the air quality becomes %s', async (_, newLevel) => {
    home.addDevice('purifier', { status: 'on', ...moderatePollution }, purifier);
    home.show(<PurifierTile entity={purifier} />);
    const airQuality = page.getByText('Moderate pollution');
    await expect.element(airQuality).toBeVisible();
    const topBefore = topOfName();

    home.report('purifier', newLevel);

    await expect.element(airQuality).not.toBeInTheDocument();
    expect(allTexts()).toBe('Purifier'); // no other text replaces the air quality
    expect(topOfName()).toBe(topBefore);
  });
});

describe('the separate tile for the light of an air purifier', () => {
  const withSeparateLight = { ...purifier, separateDeviceEnabled: true }; // a setting of the user
  const lightOn = { les: 'on' };
  const lightOff = { les: 'off' };
  const navigateToDetails = vi.fn();
  beforeEach(() => {
    navigateToDetails.mockClear();
    home.addDevice('purifier', { status: 'on', ...lightOn }, withSeparateLight);
    home.show(<PurifierTile entity={withSeparateLight} navigateToDetails={navigateToDetails} />);
  });

  // Both tiles, and the switches on them, have the name of the purifier. The tile of the light is below the other.
  const tiles = page.getByRole('button', { name: 'Purifier', exact: true });
  const tileOfPurifier = tiles.first();
  const tileOfLight = tiles.last();
  const switchOfLight = page.getByRole('switch', { name: 'Purifier', exact: true }).last();

  const awayFromSwitch = { position: { x: 100, y: 10 } };

  it('opens the light, without switching it', async () => {
    await tileOfLight.click(awayFromSwitch);

    expect(navigateToDetails.mock.calls).toEqual([['light']]);
    expect(takeRequests(home)).toEqual([]);
  });

  it('leaves the other tile to the purifier', async () => {
    await tileOfPurifier.click(awayFromSwitch);

    expect(navigateToDetails.mock.calls).toEqual([['airpurifier']]);
    expect(takeRequests(home)).toEqual([]);
  });

  it('switches only the light', async () => {
    await switchOfLight.click();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', ...lightOff }]);
  });
});

describe('a purifier that gets out of reach', () => {
  beforeEach(async () => {
    home.addDevice('purifier', { status: 'on', ...goodAir, aqi_num: 12 }, purifier);
    home.show(<TileAndHeaderOfScreen />);
    const airQualities = page.getByText('Good air quality'); // on the tile and in the header
    await expect.poll(() => airQualities.elements()).toHaveLength(2);
    await expect.element(page.getByText('12 µg/m3')).toBeVisible();
  });

  it('no longer shows its air quality on its tile and its screen', async () => {
    home.connect('purifier', { status: 'unreachable' });

    await expect.element(page.getByText('Good air quality')).not.toBeInTheDocument();
    await expect.element(page.getByText('12 µg/m3')).not.toBeInTheDocument();
  });

  it('can’t be switched on its tile and its screen', async () => {
    home.connect('purifier', { status: 'unreachable' });

    const disabledSwitches = '[role=switch][aria-label=Purifier][aria-disabled=true]';
    await expect.poll(() => document.querySelectorAll(disabledSwitches)).toHaveLength(2);
  });
});

function TileAndHeaderOfScreen() {
  const connectionStatus = useDeviceConnectionStatus('purifier');
  return (
    <>
      <PurifierTile entity={purifier} />
      <DeviceDetailHeader device={purifier} connectionStatus={connectionStatus} />
    </>
  );
}
