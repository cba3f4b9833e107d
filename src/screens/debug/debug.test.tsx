import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { useDebugStore } from '#/core/debugStore';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { DebugView } from './DebugView';
import { InformationScreen } from './InformationScreen';
import { RoutineDebugView } from './RoutineDebugView';

const text = (content: string) => page.getByText(content, { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  useDebugStore.setState({ isDebug: false });
});

describe('the summary of a lamp’s routines', () => {
  it('is shown only in debug mode', async () => {
    const playingEffect = { id: 0 }; // a lamp lists its effect with the routines, always with this id
    const routineInfoList = [playingEffect, { id: 4 }, { id: 7 }];
    home.addDevice('lamp', {}, createWhiteLamp('lamp', { openSlotCount: 12, routineInfoList }));
    home.show(<RoutineDebugView localDeviceId="lamp" />);
    const summary = page.getByText('local | OS:12 | R: 2'); // connected locally, 12 open slots, 2 routines
    await expect.element(summary).not.toBeInTheDocument();

    useDebugStore.getState().toggleIsDebugState();

    await expect.element(summary).toBeVisible();
  });
});

describe('the debug view of a device', () => {
  const leftEdgeOf = (key: string) => text(key).element().getBoundingClientRect().left;
  /** Returns the text of a row: the key, directly followed by its value. */
  const rowOf = (key: string) => text(key).element().parentElement?.textContent;

  it('shows known modes by name, no value for unknown ones, and only the start of long lists', async () => {
    const SMART_CLEANING = 3;
    const UNKNOWN_LEVEL = 9;
    home.addDevice('vacuum', {
      status: 'on',
      workingmode: SMART_CLEANING,
      suction: UNKNOWN_LEVEL,
      cleaningrec: [1, 2, 3, 4, 5, 6, 7],
    });
    home.show(<DebugView entityId="vacuum" />);

    await expect.element(text('workingmode')).toBeVisible();
    expect(rowOf('status')).toBe('status"on"');
    expect(rowOf('workingmode')).toBe('workingmodeSMART');
    expect(rowOf('suction')).toBe('suction'); // without a value
    expect(rowOf('cleaningrec')).toBe('cleaningrec[1,2,3,4,5...');
  });

  it('shows 15 values in its left column, and the others in the right one', async () => {
    const values: Record<string, number> = {};
    for (let number = 1; number <= 16; number++) values[`value ${number}`] = number;
    home.addDevice('lamp', { lastActivityTime: 1, ...values }); // the time isn't shown
    home.show(<DebugView entityId="lamp" />);

    await expect.element(text('value 16')).toBeVisible();
    expect(leftEdgeOf('value 15')).toBe(leftEdgeOf('value 1'));
    const COLUMN_WIDTH = 165; // pixels, less than half of the phone's screen
    expect(leftEdgeOf('value 16')).toBeGreaterThan(leftEdgeOf('value 1') + COLUMN_WIDTH);
  });

  it('requests the routines of the device again', async () => {
    home.addDevice('lamp', {});
    home.show(<DebugView entityId="lamp" />);

    await page.getByRole('button', { name: 'Refresh Routine List' }).click();

    await expect
      .poll(() => home.takeSent().map(([, message]) => message))
      .toMatchObject([{ type: 'routine', action: 'list' }]);
  });
});

describe('the information about a device', () => {
  const lamp = createWhiteLamp('lamp', {
    name: 'Kitchen',
    cloudDeviceId: 'cloud id',
    ssid: 'Home',
    hardwareRevision: '2',
    firmwareVersion: 'V1.1.1.104',
  });
  const localValues = ['Home', '192.168.1.20', '-65 dBm | Ok', 'WPA2', '6', 'local'];

  beforeEach(async () => {
    home.addDevice('lamp', { wifi_parameters: { rssi: -65, security: 'WPA2', channel: 6 } }, lamp);
    home.connect('lamp', { ipAddress: '192.168.1.20' });
    home.show(
      <NavigationContainer>
        <Stack.Navigator>
          <Stack.Screen name="Information" component={InformationScreen} initialParams={{ entity: lamp }} />
        </Stack.Navigator>
      </NavigationContainer>,
    );
    await expect.element(text('local')).toBeVisible();
  });

  it('contains the name of the product, but not the id that only developers need', async () => {
    await expect.element(text('TR-E27W')).toBeVisible();
    await expect.element(text('cloud id')).not.toBeInTheDocument();
  });

  it('contains the Wi-Fi only while the device is connected locally', async () => {
    for (const value of localValues) await expect.element(text(value)).toBeVisible();

    home.connect('lamp', { type: 'cloud' });

    await expect.element(text('cloud')).toBeVisible();
    for (const value of localValues) await expect.element(text(value)).not.toBeInTheDocument();
  });
});

const Stack = createStackNavigator();
