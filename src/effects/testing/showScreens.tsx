import type { ComponentType } from 'react';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import type { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigationRef } from '#/core/navigation/navigation';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';

/** Shows the first of these screens. As in the app, `navigate` opens the others on top of it. */
export async function showScreens(
  home: ReturnType<typeof openTestControls>,
  screens: Record<string, ComponentType>,
): Promise<void> {
  home.show(
    <AlertProvider>
      <TestScreens screens={screens} />
      <CloseWhenRemoved />
    </AlertProvider>,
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
