import type { ReactNode } from 'react';
import { expect, onTestFinished, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { button } from '#/control/testing/showScreens';
import { ProductIds } from '#/core/productIds';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { VacuumAllControlWidget } from '../VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from '../VacuumCleanerGroupControlsWidget';

/**
 * From now on, time passes only when the test advances it. Real clicks need a running clock, so press buttons with
 * `press`. Wrap what devices report in `changeAndDraw`.
 */
export function stopClock() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }); // The browser needs its other timers.
  onTestFinished(() => void vi.useRealTimers());
}

/** Presses a button while the clock stands still. */
export async function press(name: string | RegExp) {
  await expect.element(button(name)).toBeVisible();
  (button(name).element() as HTMLElement).click();
}

/** Opens a home with connected vacuums. */
export function openVacuums(...vacuums: string[]) {
  const home = openTestControls();
  for (const vacuum of vacuums) home.addDevice(vacuum, {}, { productId: ProductIds.ZR2 });

  const showScreen = (content: ReactNode) => home.show(<TestScreens screens={{ Screen: () => content }} />);
  return {
    ...home,
    showVacuum: (vacuum: string) =>
      showScreen(<VacuumAllControlWidget entity={home.store.getState().devices[vacuum]!} />),
    showGroup(...members: string[]) {
      home.addGroup('group', members);
      showScreen(<VacuumCleanerGroupControlsWidget entity={home.store.getState().deviceGroups.list[0]!} />);
    },
  };
}
