import type { ReactNode } from 'react';
import { expect, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { VacuumAllControlWidget } from '../VacuumAllControlWidget';
import { VacuumCleanerGroupControlsWidget } from '../VacuumCleanerGroupControlsWidget';

/** From now on, time passes only when the test advances it. The browser needs its other timers. */
export function stopClock() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
}

/** Presses a button without the delays of a real click, which needs a running clock. */
export async function press(name: string) {
  const button = page.getByRole('button', { name });
  await expect.element(button).toBeVisible();
  (button.element() as HTMLElement).click();
}

/** Opens a home with connected vacuums. */
export function openVacuums(...vacuums: string[]) {
  const home = openTestControls();
  const state = { workingmode: 3, suction: 3, beeping: 'off', errors: ['FAULT_NONE'], watertank: 'out' };
  for (const vacuum of vacuums) home.addDevice(vacuum, state, { productId: ProductIds.ZR2 });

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
