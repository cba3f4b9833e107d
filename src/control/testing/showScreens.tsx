import type { ReactNode } from 'react';
import { expect } from 'vitest';
import { navigationRef } from '#/core/navigation/navigation';
import { registerScreens } from '#/core/navigation/screenNames';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import type { TestControls } from './openTestControls';

/** Shows the first of these screens, with these parameters. As in the app, `navigate` opens the others on top of it. */
export async function showScreens(
  home: TestControls,
  screens: Record<string, ReactNode>,
  { params, themeId }: { params?: object; themeId?: string } = {},
): Promise<void> {
  registerScreens(screens); // Buttons only lead to screens that the app has.
  home.show(
    <AlertProvider>
      <TestScreens screens={screens} params={params} />
      <CloseWhenRemoved />
    </AlertProvider>,
    themeId,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
}

/** Returns the name of the screen that the user sees, or undefined until a screen is rendered. */
export const getOpenScreen = (): string | undefined =>
  navigationRef.isReady() ? navigationRef.getCurrentRoute()?.name : undefined;
