import { type ComponentType, isValidElement, type ReactElement } from 'react';
import { expect } from 'vitest';
import { type AppScreens, navigate, navigationRef, type RouteName } from '#/core/navigation/navigation';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import type { TestControls } from './openTestControls';

/**
 * Shows the first of these screens. As in the app, `navigate` opens the others on top of it. An element stands for a screen
 * that contains only this element.
 */
export async function showScreens(
  home: TestControls,
  screens: Record<string, ComponentType | ReactElement>,
  themeId?: string,
): Promise<void> {
  const components = Object.entries(screens).map(([name, screen]) => [
    name,
    isValidElement(screen) ? () => screen : screen,
  ]);
  home.show(
    <AlertProvider>
      <TestScreens screens={Object.fromEntries(components)} />
      <CloseWhenRemoved />
    </AlertProvider>,
    themeId,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
}

/** Shows a single screen, and passes these parameters to it, as the app does with `navigate`. */
export async function showScreen<Name extends RouteName>(
  home: TestControls,
  name: Name,
  Screen: ComponentType,
  params: AppScreens[Name],
): Promise<void> {
  await showScreens(home, { Home: EmptyScreen, [name]: Screen });
  (navigate as (name: string, params: unknown) => void)(name, params);
}

/** Stands for a screen that a test opens, but doesn't need to draw. */
export const EmptyScreen = () => null;

/** Returns the route of the open screen. */
export const getOpenScreen = () => navigationRef.getCurrentRoute()?.name;

/** Returns the parameters of the open screen. */
export const getOpenScreenParams = () => navigationRef.getCurrentRoute()?.params;
