import {
  createMaterialTopTabNavigator,
  type MaterialTopTabNavigationOptions,
} from '@react-navigation/material-top-tabs';
import { type ComponentType, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { appActions, getActiveRoomGroupDeviceTab, type HomeTab } from '#/core/appSlice';
import { RoomRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { DevicesScreen, GroupsScreen, RoomsScreen } from './homeTabs';
import { TopTabBar } from './TopTabBar';

const Tab = createMaterialTopTabNavigator();

interface TabDescription {
  tab: HomeTab;
  route: string;
  screen: ComponentType;
  title: string;
}

const tabs: readonly TabDescription[] = [
  { tab: 'rooms', route: RoomRoute.ROOMS, screen: RoomsScreen, title: 'rooms:title' },
  { tab: 'groups', route: RoomRoute.GROUPS, screen: GroupsScreen, title: 'device_group:groups' },
  { tab: 'devices', route: RoomRoute.DEVICES, screen: DevicesScreen, title: 'device:title' },
];

/** The lists beside the open one are drawn once it can be used, or as soon as the user wants them. */
const OTHERS_AFTER = 1000;

const screenOptions: MaterialTopTabNavigationOptions = {
  swipeEnabled: false,
  // Lists that slide in would be hard to hit, and would promise that a finger can push them.
  animationEnabled: false,
  sceneStyle: { backgroundColor: 'transparent' },
};

/** The home itself: rooms, groups and devices, opening where the user left off. */
export function DeviceGroupRoomTabNavigator() {
  const { t } = useTranslation();
  const [firstTab] = useState(useSelector(getActiveRoomGroupDeviceTab));
  const [lazy, setLazy] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setLazy(false), OTHERS_AFTER);
    return () => clearTimeout(timer);
  }, []);
  return (
    <Tab.Navigator
      initialRouteName={tabs.find(({ tab }) => tab === firstTab)?.route ?? RoomRoute.DEVICES}
      tabBar={(bar) => <TopTabBar {...bar} />}
      // Hidden by the next screen, the tabs would take the keyboard from that one.
      keyboardDismissMode="none"
      screenOptions={screenOptions}
    >
      {tabs.map(({ tab, route, screen, title }) => (
        <Tab.Screen
          key={route}
          name={route}
          component={screen}
          options={{ title: t(title), lazy }}
          listeners={{ focus: () => dispatch(appActions.setActiveRoomDeviceTab(tab)) }}
        />
      ))}
    </Tab.Navigator>
  );
}
