import {
  createMaterialTopTabNavigator,
  type MaterialTopTabNavigationOptions,
} from '@react-navigation/material-top-tabs';
import { useIsFocused } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { StyleSheet, View } from 'react-native';
import { Route } from '#/core/navigation/routes';
import { LazyScreenView } from '#/ui/navigation/LazyScreenView';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { TopTabBar } from '../home/TopTabBar';
import { schedulePages } from './schedulePages';

const Stack = createStackNavigator();
const Tab = createMaterialTopTabNavigator();

const tabOptions: MaterialTopTabNavigationOptions = {
  swipeEnabled: false,
  animationEnabled: false,
  sceneStyle: { backgroundColor: 'transparent' },
};

/** The app's second tab. */
export const AutomationRoutineTimerNavigator = () => (
  <Stack.Navigator screenOptions={useScreenOptions('screen')}>
    <Stack.Screen
      name={Route.AUTOMATION_ROUTINE_TIMER}
      component={SchedulePages}
      options={{ headerShown: false }}
    />
  </Stack.Navigator>
);

function SchedulePages() {
  const { t } = useTranslation();
  return (
    <Tab.Navigator
      tabBar={(bar) => <TopTabBar {...bar} />}
      // By default, these tabs would close the keyboard of a screen that opens on top of them.
      keyboardDismissMode="none"
      screenOptions={tabOptions}
    >
      {schedulePages.map(({ route, title, screen }) => (
        <Tab.Screen key={route} name={route} options={{ title: t(title) }}>
          {() => (
            <Page>
              <LazyScreenView screen={screen} />
            </Page>
          )}
        </Tab.Screen>
      ))}
    </Tab.Navigator>
  );
}

/** The page of a tab. It stays rendered while another tab is open, but can't get the keyboard focus then. */
const Page = ({ children }: { children: ReactNode }) => (
  <View {...{ inert: !useIsFocused() }} style={styles.page}>
    {children}
  </View>
);

const styles = StyleSheet.create({ page: { flex: 1 } });
