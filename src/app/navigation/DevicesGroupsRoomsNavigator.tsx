import { createStackNavigator } from '@react-navigation/stack';
import { Route } from '#/core/navigation/routes';
import { airPuvraWidgets } from '#/screens/appliances/airPuvra/airPuvraWidgets';
import { applianceHomeWidgets } from '#/screens/appliances/applianceWidgets';
import { vacuumWidgets } from '#/screens/appliances/vacuum/vacuumWidgets';
import { DeviceGroupRoomTabNavigator } from '#/screens/home/DeviceGroupRoomTabNavigator';
import { lampWidgets } from '#/screens/lamps/lampWidgets';
import { registerWidgets } from '#/screens/widgets/widgetRegistry';
import { screensOf } from '#/ui/navigation/LazyScreenView';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { homeScreens } from './homeScreens';
import { coversTabBar, PageAboveTabBar, TabBarHolder } from './SlidingTabBar';

registerWidgets(lampWidgets);
registerWidgets(applianceHomeWidgets);
registerWidgets(vacuumWidgets);
registerWidgets(airPuvraWidgets);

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
