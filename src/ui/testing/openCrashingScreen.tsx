import { Text } from 'react-native';
import { expect, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { noteFailedRun } from '#/core/failedRuns';
import { withCrashReporter } from '#/core/logging/crashReports';
import { restartApp } from '#/platform/appState';
import { ErrorBoundaryWrapper } from '../ErrorBoundaryWrapper';
import { renderInKit } from '../kitPage/renderInKit';

let isBroken: boolean;
function Screen() {
  if (isBroken) throw new Error('No such lamp');
  return <Text>All is well</Text>;
}

/**
 * Opens a screen that crashes, and waits for the page that replaces it. The test has to mock the modules of
 * `noteFailedRun`, `withCrashReporter` and `restartApp` with `{ spy: true }`.
 */
export async function openCrashingScreen() {
  const reports: unknown[] = [];
  const reporter = { captureException: (error: unknown) => reports.push(String(error)) };
  vi.mocked(withCrashReporter).mockImplementation((use) => use(reporter as never));
  vi.mocked(noteFailedRun).mockReset().mockResolvedValue();
  vi.mocked(restartApp).mockReset().mockReturnValue();
  const log = vi.spyOn(console, 'error').mockImplementation(() => {}); // React logs the crash
  onTestFinished(() => log.mockRestore());

  isBroken = true;
  renderInKit(
    <ErrorBoundaryWrapper>
      <Screen />
    </ErrorBoundaryWrapper>,
  );
  await expect.element(page.getByRole('heading')).toBeVisible();

  return {
    /** The errors that the app has reported to its developers. */
    reports,
    /** From now on, the screen doesn't crash when it is drawn. */
    repair() {
      isBroken = false;
    },
    pressReloadApp: () => userEvent.click(page.getByRole('button', { name: 'Reload App' })),
  };
}
