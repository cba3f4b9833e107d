import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DebugView } from './DebugView';
import { InformationScreen } from './InformationScreen';
import { RoutineDebugView } from './RoutineDebugView';

vi.mock('#/communication/cloud/socket/socket');

const entity: DeviceRecord = {
  localDeviceId: 'lamp',
  cloudDeviceId: 'cloud id',
  productId: ProductIds.E27,
  name: 'Kitchen',
  ssid: 'Home',
  hardwareRevision: '2',
  firmwareVersion: 'V1.1.1.104',
  openSlotCount: 12,
  routineInfoList: [{ id: 0 }, { id: 4 }, { id: 7 }],
};

test('a summary of a device’s routines is shown only in debug mode', async () => {
  const home = openTestControls();
  home.addDevice('lamp', {}, entity);
  useDebugStore.setState({ isDebug: false });
  home.show(<RoutineDebugView localDeviceId="lamp" />);
  const summary = page.getByText('local | OS:12 | R: 2');
  await expect.element(summary).not.toBeInTheDocument();
  useDebugStore.getState().toggleIsDebugState();
  await expect.element(summary).toBeVisible();
});

test('shows the whole state of a device, and reloads its routines on request', async () => {
  const home = openTestControls();
  const plain = Object.fromEntries(Array.from({ length: 15 }, (_, index) => [`key${index}`, 'on']));
  const described = { workingmode: 3, suction: 9, cleaningrec: [1, 2, 3, 4, 5, 6, 7] };
  home.addDevice('lamp', { lastActivityTime: 1, ...plain, ...described }, entity);
  home.show(<DebugView entityId="lamp" />);
  await expect.element(page.getByText('key14')).toBeVisible();

  const leftOf = (text: string) => page.getByText(text).element().getBoundingClientRect().left;
  expect(leftOf('key14')).toBe(leftOf('key0'));
  expect(leftOf('workingmode')).toBeGreaterThan(leftOf('key0') + 165);
  const rowOf = (key: string) => page.getByText(key).element().parentElement?.textContent;
  expect(['key0', 'workingmode', 'suction', 'cleaningrec'].map(rowOf)).toEqual([
    'key0"on"',
    'workingmodeSMART',
    'suction',
    'cleaningrec[1,2,3,4,5...',
  ]);

  await page.getByRole('button', { name: 'Refresh Routine List' }).click();
  await expect.poll(() => home.takeSent()[0]?.[1]).toMatchObject({ type: 'routine', action: 'list' });
});

const Stack = createStackNavigator();

test('shows the Wi-Fi of a device only while it has a local connection', async () => {
  const home = openTestControls();
  useDebugStore.setState({ isDebug: false });
  const wifi = { rssi: -65, security: 'WPA2', channel: 6 };
  home.addDevice('lamp', { wifi_parameters: wifi }, entity);
  home.connect('lamp', { ipAddress: '192.168.1.20' });
  home.show(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Information" component={InformationScreen} initialParams={{ entity }} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  // The name of the product, not the name that the user has given the lamp.
  await expect.element(page.getByText('TR-E27W', { exact: true })).toBeVisible();
  const localValues = ['Home', '192.168.1.20', '-65 dBm | Ok', 'WPA2', '6', 'local'];
  for (const value of localValues) await expect.element(page.getByText(value, { exact: true })).toBeVisible();
  await expect.element(page.getByText('cloud id')).not.toBeInTheDocument();

  home.connect('lamp', { type: 'cloud' });
  await expect.element(page.getByText('cloud', { exact: true })).toBeVisible();
  for (const value of localValues) {
    await expect.element(page.getByText(value, { exact: true })).not.toBeInTheDocument();
  }
});
