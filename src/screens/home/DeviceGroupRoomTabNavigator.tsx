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

/** The delay before hidden tabs are rendered in the background. A tab that is opened earlier is rendered at once. */
const HIDDEN_TABS_DELAY_MS = 1000;

const screenOptions: MaterialTopTabNavigationOptions = {
  swipeEnabled: false,
  // Animated tabs would look as if they could be swiped, and their moving rows would be hard to press.
  animationEnabled: false,
  sceneStyle: { backgroundColor: 'transparent' },
};

/** The home screen. It opens with the last used tab. */
export function DeviceGroupRoomTabNavigator() {
  const { t } = useTranslation();
  const [firstTab] = useState(useSelector(getActiveRoomGroupDeviceTab));
  const [lazy, setLazy] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setLazy(false), HIDDEN_TABS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <Tab.Navigator
      initialRouteName={tabs.find(({ tab }) => tab === firstTab)?.route ?? RoomRoute.DEVICES}
      tabBar={(bar) => <TopTabBar {...bar} />}
      // By default, these tabs would close the keyboard of a screen that opens on top of them.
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
