import { describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { noteFailedRun } from '#/core/failedRuns';
import { restartApp } from '#/platform/appState';
import { openCrashingScreen } from './testing/openCrashingScreen';

// Without these mocks, the app would really restart, and report its crashes.
vi.mock('#/core/failedRuns', { spy: true });
vi.mock('#/core/logging/crashReports', { spy: true });
vi.mock('#/platform/appState', { spy: true });

describe('a screen that crashes', () => {
  it('is reported, and counts as a failed run of the app', async () => {
    const screen = await openCrashingScreen();

    expect(screen.reports).toEqual(['Error: No such lamp']);
    expect(noteFailedRun).toHaveBeenCalledOnce();
  });

  it('is drawn again when the user presses "Reload App", which also restarts the app', async () => {
    const screen = await openCrashingScreen();
    screen.repair();

    await screen.pressReloadApp();

    await expect.element(page.getByText('All is well')).toBeVisible();
    expect(restartApp).toHaveBeenCalledOnce();
  });

  // Two reports of the same crash mean that the user has pressed "Reload App".
  it('is reported a second time when the user presses "Reload App"', async () => {
    const screen = await openCrashingScreen();
    screen.repair(); // so that it doesn't crash again

    await screen.pressReloadApp();

    expect(screen.reports).toEqual(['Error: No such lamp', 'Error: No such lamp']);
  });
});
