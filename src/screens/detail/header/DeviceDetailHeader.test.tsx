/*
 * Renders the header of an air purifier and cuts its connection while the header is on screen. The
 * readings have to be visible first, so that their later absence proves a change.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { openTestControls } from '#/control/testing/openTestControls';
import { createAirPurifier } from '#/devices/testing/records';
import { DeviceDetailHeader } from './DeviceDetailHeader';

const purifier = createAirPurifier('purifier', { name: 'Purifier' });

/**
 * Reads the status with a hook, so that a call of setConnection reaches the mounted header as a
 * new prop.
 */
const Header = () => (
  <DeviceDetailHeader device={purifier} connectionStatus={useDeviceConnectionStatus('purifier')} />
);

it('when a purifier gets out of reach, its header shows a disabled switch instead of the air quality', async () => {
  const airQuality = page.getByText('Good air quality');
  const fineDust = page.getByText('12 µg/m3');
  const disabledSwitch = page.getByRole('switch', { name: 'Purifier', disabled: true });
  const home = openTestControls();
  // The header is expected to turn aqi 0 into "Good air quality" and aqi_num 12 into "12 µg/m3".
  home.addDevice('purifier', { status: 'on', aqi: 0, aqi_num: 12 }, purifier);
  home.show(<Header />);
  await expect.element(airQuality).toBeVisible();
  await expect.element(fineDust).toBeVisible();
  await expect.element(disabledSwitch).not.toBeInTheDocument();

  home.setConnection('purifier', { status: 'unreachable' });

  await expect.element(disabledSwitch).toBeVisible();
  await expect.element(airQuality).not.toBeInTheDocument();
  await expect.element(fineDust).not.toBeInTheDocument();
});
