import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ReactNode } from 'react';
import { navigationRef } from '#/core/navigation/navigation';
import { useScreenOptions } from '../useScreenOptions';

const Stack = createStackNavigator();

interface TestScreensProps {
  /** The screens by route name. `navigate` opens those that aren't open yet. `null` is enough if a test only opens a screen. */
  screens: Record<string, ReactNode>;
  /** The screen that is open at first. By default, the first one of `screens`. */
  initialRoute?: string;
  /** The parameters of the first one of `screens`. */
  params?: object;
}

/** Screens that open on top of each other as in the app, but without animations that tests would have to wait for. */
export const TestScreens = ({ screens, initialRoute, params }: TestScreensProps) => (
  <NavigationContainer ref={navigationRef}>
    <Stack.Navigator
      initialRouteName={initialRoute}
      screenOptions={{ ...useScreenOptions('modal'), animation: 'none' }}
    >
      {Object.entries(screens).map(([name, screen], index) => (
        <Stack.Screen key={name} name={name} initialParams={index === 0 ? params : undefined}>
          {() => screen}
        </Stack.Screen>
      ))}
    </Stack.Navigator>
  </NavigationContainer>
);
