import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { openTestControls } from '#/control/testing/openTestControls';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { AirPuvraDefault as PurifierTiles } from '../appliances/applianceHomeWidgets';
import { DeviceDetailHeader } from '../detail/header/DeviceDetailHeader';

const purifier = createAirPurifier('purifier', { name: 'Purifier' });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

it.each([
  ['no air quality', { aqi: undefined }],
  ['an air quality that the app doesn’t know', { aqi: 4 }], // it knows 0 to 3
])('the layout of the tile stays the same when the purifier reports %s', async (_, report) => {
  home.addDevice('purifier', { status: 'on', aqi: 2 }, purifier);
  home.show(<PurifierTiles entity={purifier} />);
  const name = page.getByText('Purifier');
  const airQualityBelowName = page.getByText('Moderate pollution');
  await expect.element(airQualityBelowName).toBeVisible();
  const positionOfName = getDistanceFromTop(name);

  home.report('purifier', report);

  await expect.element(airQualityBelowName).not.toBeInTheDocument();
  expect(document.getElementById('root')!.textContent).toBe('Purifier'); // the line below the name is empty,
  expect(getDistanceFromTop(name)).toBe(positionOfName); // but takes up as much space as before
});

describe('when a purifier gets out of reach, its tile and its screen', () => {
  const airQualities = page.getByText('Good air quality');
  const fineDust = page.getByText('12 µg/m3');
  const disabledSwitches = page.getByRole('switch', { name: 'Purifier', disabled: true });

  beforeEach(async () => {
    home.addDevice('purifier', { status: 'on', aqi: 0, aqi_num: 12 }, purifier);
    home.show(<TileAndTopOfScreen />);
    await expect.poll(() => airQualities.elements()).toHaveLength(2);
    await expect.element(fineDust).toBeVisible();
    expect(disabledSwitches.elements()).toHaveLength(0);
  });

  it('no longer show the air quality', async () => {
    home.setConnection('purifier', { status: 'unreachable' });

    await expect.element(airQualities).not.toBeInTheDocument();
    await expect.element(fineDust).not.toBeInTheDocument();
  });

  it('disable their switches', async () => {
    home.setConnection('purifier', { status: 'unreachable' });

    await expect.poll(() => disabledSwitches.elements()).toHaveLength(2);
  });
});

// Air purifiers have a light. Users can give it a tile of its own, below the tile of the purifier.
describe('if the light of a purifier has a tile of its own,', () => {
  const navigateToDetails = vi.fn();
  // Both tiles have the purifier's name.
  const tiles = page.getByRole('button', { name: 'Purifier', exact: true });
  const nextToSwitch = { position: { x: 100, y: 10 } };

  beforeEach(() => {
    navigateToDetails.mockClear();
    const withSeparateLight = { ...purifier, separateDeviceEnabled: true };
    home.addDevice('purifier', { status: 'on', les: 'on' }, withSeparateLight); // `les` is the light
    home.show(<PurifierTiles entity={withSeparateLight} navigateToDetails={navigateToDetails} />);
  });

  it('a press on the purifier’s tile opens the purifier’s screen', async () => {
    await tiles.first().click(nextToSwitch);

    expect(navigateToDetails).toHaveBeenCalledExactlyOnceWith('airpurifier');
    expect(home.takeSent()).toEqual([]);
  });

  it('a press on the light’s tile opens the light’s screen', async () => {
    await tiles.last().click(nextToSwitch);

    expect(navigateToDetails).toHaveBeenCalledExactlyOnceWith('light');
    expect(home.takeSent()).toEqual([]);
  });

  it('the switch on the light’s tile switches off only the light', async () => {
    await page.getByRole('switch', { name: 'Purifier', exact: true }).last().click();

    expect(home.takeSent()).toEqual([{ to: 'purifier', les: 'off' }]);
  });
});

const getDistanceFromTop = (text: Locator) => text.element().getBoundingClientRect().top;

function TileAndTopOfScreen() {
  const connectionStatus = useDeviceConnectionStatus('purifier');
  return (
    <>
      <PurifierTiles entity={purifier} />
      <DeviceDetailHeader device={purifier} connectionStatus={connectionStatus} />
    </>
  );
}
