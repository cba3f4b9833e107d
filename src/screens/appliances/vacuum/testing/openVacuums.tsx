import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { DeviceErrorModal } from '../DeviceErrorModal';
import { MaintenanceDetailScreen } from '../MaintenanceDetailScreen';
import { VacuumAllControlWidget } from '../VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from '../VacuumCleanerGroupControlsWidget';

const Stack = createStackNavigator();

/** Adds connected vacuums to a home, and renders their screens. */
export function openVacuums(...localDeviceIds: string[]) {
  const home = openTestControls();
  const addVacuum = (localDeviceId: string, state: DeviceState = {}, fields: Partial<DeviceRecord> = {}) =>
    home.addDevice(
      localDeviceId,
      { workingmode: 3, suction: 3, beeping: 'off', errors: ['FAULT_NONE'], watertank: 'out', ...state },
      { productId: ProductIds.ZR2, hardwareRevision: '2', ...fields },
    );
  for (const localDeviceId of localDeviceIds) addVacuum(localDeviceId);

  const showScreen = (content: ReactNode) =>
    home.show(
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="screen">{() => content}</Stack.Screen>
        </Stack.Navigator>
      </NavigationContainer>,
    );
  return {
    ...home,
    addVacuum,
    showVacuum: (localDeviceId: string) =>
      showScreen(<VacuumAllControlWidget entity={home.store.getState().devices[localDeviceId]!} />),
    showGroup(...members: string[]) {
      home.addGroup('group', members);
      showScreen(<VacuumCleanerGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
    },
    /** Opens the screen about the filter of a vacuum. */
    showFilter: (localDeviceId: string) =>
      home.show(
        <NavigationContainer>
          <Stack.Navigator screenOptions={{ headerShown: false }}>
            <Stack.Screen
              name="filter"
              component={MaintenanceDetailScreen}
              initialParams={{ selectedItem: 'filter', localDeviceId }}
            />
          </Stack.Navigator>
        </NavigationContainer>,
      ),
    /** Opens the screen that explains a fault of a vacuum. */
    showFault: (localDeviceId: string, error: string) =>
      home.show(
        <NavigationContainer>
          <Stack.Navigator>
            <Stack.Screen
              name="fault"
              component={DeviceErrorModal}
              initialParams={{ error, localDeviceId }}
            />
          </Stack.Navigator>
        </NavigationContainer>,
      ),
  };
}
