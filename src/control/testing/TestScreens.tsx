import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ComponentType } from 'react';
import { navigationRef } from '#/core/navigation/navigation';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';

const Stack = createStackNavigator();

interface TestScreensProps {
  /** By route name; the first one is open, `navigate` leads to the others. */
  screens: Record<string, ComponentType>;
}

/** Screens that open over one another as in the app, but without a slide that a test would wait for. */
export const TestScreens = ({ screens }: TestScreensProps) => (
  <NavigationContainer ref={navigationRef}>
    <Stack.Navigator screenOptions={{ ...useScreenOptions('modal'), animation: 'none' }}>
      {Object.entries(screens).map(([name, component]) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  </NavigationContainer>
);
