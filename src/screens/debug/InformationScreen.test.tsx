import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { useDebugStore } from '#/core/debugStore';
import { RoomRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { InformationScreen } from './InformationScreen';

describe('the technical information about a lamp', () => {
  const text = (content: string) => page.getByText(content, { exact: true });

  let home: TestControls;
  beforeEach(async () => {
    home = openTestControls();
    useDebugStore.setState({ isDebug: false });
    const record = { productId: ProductIds.E27, cloudDeviceId: 'id in the cloud', ssid: 'name of the Wi-Fi' };
    const lamp = home.addDevice('lamp', {}, record);
    await showScreens(home, { [RoomRoute.INFORMATION]: <InformationScreen /> }, { params: { entity: lamp } });
    await expect.element(page.getByRole('heading')).toBeVisible();
  });

  it('contains the name of the product', async () => {
    await expect.element(text('TR-E27W')).toBeVisible(); // "W" for a white lamp
  });

  it('contains the lamp’s id in the cloud only in debug mode', async () => {
    await expect.element(text('id in the cloud')).not.toBeInTheDocument();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(text('id in the cloud')).toBeVisible();
  });

  it('contains the Wi-Fi only while the lamp is connected locally', async () => {
    home.setConnection('lamp', { type: 'local', ipAddress: '192.168.1.20' });
    home.report('lamp', { wifi_parameters: { rssi: -65, security: 'WPA2', channel: 6 } });
    const channel = '6';
    const shownLocally = ['local', 'name of the Wi-Fi', '192.168.1.20', '-65 dBm | Ok', 'WPA2', channel];
    for (const value of shownLocally) await expect.element(text(value)).toBeVisible();

    home.setConnection('lamp', { type: 'cloud' });

    await expect.element(text('cloud')).toBeVisible();
    for (const value of shownLocally) await expect.element(text(value)).not.toBeInTheDocument();
  });
});
