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

describe('the tile of an air purifier', () => {
  // Levels of `aqi`, the quality of the air.
  const MODERATE = 2;
  const UNKNOWN_LEVEL = 4;

  it.each([
    ['unknown', UNKNOWN_LEVEL],
    ['missing', undefined],
  ])('shows only its name, in the same place, if the air quality is %s', async (_, aqi) => {
    home.addDevice('purifier', { status: 'on', aqi: MODERATE }, purifier);
    home.show(<PurifierTile entity={purifier} />);
    await expect.element(page.getByText('Moderate pollution')).toBeVisible();
    const topOfName = () => page.getByText('Purifier').element().getBoundingClientRect().top;
    const topBefore = topOfName();

    home.report('purifier', { aqi });

    const textOfTile = () => document.getElementById('root')?.textContent;
    await expect.poll(textOfTile).toBe('Purifier'); // only the name
    expect(topOfName()).toBe(topBefore);
  });
});

describe('the separate tile for the light of an air purifier', () => {
  const withSeparateLight = { ...purifier, separateDeviceEnabled: true }; // a setting of the user
  const navigateToDetails = vi.fn();
  beforeEach(() => {
    navigateToDetails.mockClear();
    home.addDevice('purifier', { status: 'on', les: 'on' }, withSeparateLight); // "les" is the light
    home.show(<PurifierTile entity={withSeparateLight} navigateToDetails={navigateToDetails} />);
  });

  // Both tiles have the name of the purifier. The tile of the purifier comes first.
  const tiles = page.getByRole('button', { name: 'Purifier', exact: true });
  const tileOfPurifier = tiles.first();
  const tileOfLight = tiles.last();
  const switchOfLight = page.getByRole('switch').last();

  it('opens the light, while the other tile opens the purifier', async () => {
    const awayFromSwitch = { position: { x: 100, y: 10 } }; // near the tile's top edge

    await tileOfPurifier.click(awayFromSwitch);
    await tileOfLight.click(awayFromSwitch);

    expect(navigateToDetails.mock.calls).toEqual([['airpurifier'], ['light']]);
    expect(takeRequests(home)).toEqual([]); // nothing was switched
  });

  it('switches only the light', async () => {
    await switchOfLight.click();

    expect(takeRequests(home)).toEqual([{ to: 'purifier', les: 'off' }]);
  });
});

describe('a purifier that gets out of reach', () => {
  beforeEach(async () => {
    home.addDevice('purifier', { status: 'on', aqi: 0, aqi_num: 12 }, purifier);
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
