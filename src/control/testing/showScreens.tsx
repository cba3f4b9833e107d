import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ComponentType } from 'react';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { navigationRef } from '#/core/navigation/navigation';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import type { openTestControls } from './openTestControls';

const Stack = createStackNavigator();

interface TestScreensProps {
  /** The screens by route name. `navigate` opens those that aren't open yet. */
  screens: Record<string, ComponentType>;
  /** The screen that is open at first. By default, the first one of `screens`. */
  initialRoute?: string;
}

/** Screens that open on top of each other as in the app, but without animations that tests would have to wait for. */
export const TestScreens = ({ screens, initialRoute }: TestScreensProps) => (
  <NavigationContainer ref={navigationRef}>
    <Stack.Navigator
      initialRouteName={initialRoute}
      screenOptions={{ ...useScreenOptions('modal'), animation: 'none' }}
    >
      {Object.entries(screens).map(([name, component]) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  </NavigationContainer>
);

/** Shows the first of these screens. As in the app, `navigate` opens the others on top of it. */
export async function showScreens(
  home: ReturnType<typeof openTestControls>,
  screens: Record<string, ComponentType>,
  themeId?: string,
): Promise<void> {
  home.show(
    <AlertProvider>
      <TestScreens screens={screens} />
      <CloseWhenRemoved />
    </AlertProvider>,
    themeId,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
}

/** A screen that a test doesn't draw. `choose.ts` says what the user does there. */
export const EmptyScreen = () => null;

/** Returns the route of the open screen. */
export const openScreen = () => navigationRef.getCurrentRoute()?.name;

/** Returns the parameters of the open screen. */
export const openScreenParams = () => navigationRef.getCurrentRoute()?.params;

/** Finds a button on the open screen. The screens below it are still on the page. */
export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
