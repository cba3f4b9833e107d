import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ComponentType } from 'react';
import { navigationRef } from '#/core/navigation/navigation';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';

const Stack = createStackNavigator();

interface TestScreensProps {
  /** The screens by route name. The first one is open, and `navigate` opens the others. */
  screens: Record<string, ComponentType>;
}

/** Screens that open on top of each other as in the app, but without animations that tests would have to wait for. */
export const TestScreens = ({ screens }: TestScreensProps) => (
  <NavigationContainer ref={navigationRef}>
    <Stack.Navigator screenOptions={{ ...useScreenOptions('modal'), animation: 'none' }}>
      {Object.entries(screens).map(([name, component]) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  </NavigationContainer>
);
