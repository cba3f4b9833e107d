import { createMaterialTopTabNavigator } from '@react-navigation/material-top-tabs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { getActiveRoomGroupDeviceTab } from '#/core/appSlice';
import { RoomRoute } from '#/core/navigation/routes';
import { DevicesScreen, GroupsScreen, RoomsScreen } from './homeTabs';
import { TopTabBar } from './TopTabBar';

const Tab = createMaterialTopTabNavigator();

const routes = { rooms: RoomRoute.ROOMS, groups: RoomRoute.GROUPS, devices: RoomRoute.DEVICES };

/** The home itself: rooms, groups and devices, opening where the user left off. */
export function DeviceGroupRoomTabNavigator() {
  const { t } = useTranslation();
  const [firstTab] = useState(useSelector(getActiveRoomGroupDeviceTab));
  return (
    <Tab.Navigator
      initialRouteName={routes[firstTab] ?? RoomRoute.DEVICES}
      tabBar={(bar) => <TopTabBar {...bar} />}
      screenOptions={{ swipeEnabled: false, sceneStyle: { backgroundColor: 'transparent' } }}
    >
      <Tab.Screen name={RoomRoute.ROOMS} component={RoomsScreen} options={{ title: t('rooms:title') }} />
      <Tab.Screen
        name={RoomRoute.GROUPS}
        component={GroupsScreen}
        options={{ title: t('device_group:groups') }}
      />
      <Tab.Screen name={RoomRoute.DEVICES} component={DevicesScreen} options={{ title: t('device:title') }} />
    </Tab.Navigator>
  );
}
