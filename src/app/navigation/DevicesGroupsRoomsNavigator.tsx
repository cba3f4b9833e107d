import { createStackNavigator } from '@react-navigation/stack';
import { Route } from '#/core/navigation/routes';
import { applianceHomeWidgets } from '#/screens/appliances/applianceHomeWidgets';
import { DeviceGroupRoomTabNavigator } from '#/screens/home/DeviceGroupRoomTabNavigator';
import { lampHomeWidgets } from '#/screens/lamps/lampHomeWidgets';
import { registerWidgets } from '#/screens/widgets/widgetRegistry';
import { screensOf } from '#/ui/navigation/SlidingScreen';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { homeScreens } from './homeScreens';
import { coversTabBar, PageAboveTabBar, TabBarHolder } from './SlidingTabBar';

registerWidgets(lampHomeWidgets);
registerWidgets(applianceHomeWidgets);

const Stack = createStackNavigator();

/** The first tab: the home, and the screens that its tiles lead to. */
export const DevicesGroupsRoomsNavigator = () => (
  <Stack.Navigator
    screenOptions={useScreenOptions('screen')}
    screenLayout={({ route, children }) =>
      coversTabBar(route.name) ? (
        children
      ) : (
        <PageAboveTabBar>
          <TabBarHolder />
          {children}
        </PageAboveTabBar>
      )
    }
  >
    <Stack.Screen
      name={Route.DEVICE_GROUP_ROOM}
      component={DeviceGroupRoomTabNavigator}
      options={{ headerShown: false }}
    />
    {screensOf(Stack.Screen, homeScreens)}
  </Stack.Navigator>
);
