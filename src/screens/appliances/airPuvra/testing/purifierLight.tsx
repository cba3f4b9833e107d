import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { View } from 'react-native';
import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import type { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { AirPuvraAllControlWidget } from '../AirPuvraAllControlWidget';
import { AirPuvraGroupControlsWidget } from '../AirPuvraGroupControlsWidget';
import { AirPuvraSettingsScreen } from '../AirPuvraSettingsScreen';

const Stack = createStackNavigator();

type Home = ReturnType<typeof openTestControls>;

export function addPurifier(home: Home, name: string, state: DeviceState = { status: 'on' }): void {
  const closedGuide = { id: 'airPuvraOperationGuide', checked: true }; // it would cover the screen
  home.addDevice(name, state, {
    productId: ProductIds.AIR_PUVRA,
    reminders: { airPuvraOperationGuide: closedGuide },
  });
}

/** Shows the controls for a purifier's light, as wide as on the purifier's screen. */
export function showLight(home: Home, purifier: string): void {
  home.show(
    <View style={{ width: window.innerWidth - TILE_SPACING }}>
      <AirPuvraAllControlWidget
        entity={home.store.getState().devices[purifier]!}
        deviceType={DeviceTypes.LIGHT}
      />
    </View>,
  );
}

/** Shows the controls for the lights of several purifiers, which it puts into a group. */
export async function showLightOfGroup(home: Home, purifiers: string[]): Promise<void> {
  home.addGroup('group', purifiers);
  home.show(<AirPuvraGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
  await page.getByRole('tab', { name: 'Light' }).click();
}

/** Opens the settings of a purifier. */
export function showSettings(home: Home, purifier: string): void {
  home.show(
    <NavigationContainer>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen
          name="settings"
          component={AirPuvraSettingsScreen}
          initialParams={{ entity: home.store.getState().devices[purifier]! }}
        />
      </Stack.Navigator>
    </NavigationContainer>,
  );
}

/** Turns the colour wheel from red, where it starts, to orange. */
export async function chooseOrange(): Promise<void> {
  const wheel = page.getByRole('slider', { name: 'Color' });
  await expect.element(wheel).toBeVisible();
  (wheel.element() as HTMLElement).focus();
  const turnBy30Degrees = '{PageUp}';
  await userEvent.keyboard(turnBy30Degrees);
}
