import { Text } from 'react-native';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ErrorBoundaryWrapper } from './ErrorBoundaryWrapper';
import { renderInKit } from './kitPage/renderInKit';

const { captureException, noteFailedRun, restartApp } = vi.hoisted(() => ({
  captureException: vi.fn(),
  noteFailedRun: vi.fn(),
  restartApp: vi.fn(),
}));
vi.mock('#/core/logging/crashReports', () => ({
  withCrashReporter: (use: (reporter: object) => void) => use({ captureException }),
}));
vi.mock('#/core/failedRuns', () => ({ noteFailedRun }));
vi.mock('#/platform/appState', async (original) => ({ ...(await original<object>()), restartApp }));

const crash = new Error('No such lamp');
let isBroken: boolean;
function Screen() {
  if (isBroken) throw crash;
  return <Text>All is well</Text>;
}

describe('a screen that crashes', () => {
  beforeEach(async () => {
    vi.clearAllMocks();
    vi.spyOn(console, 'error').mockImplementation(() => {}); // React logs the crash
    isBroken = true;
    renderInKit(
      <ErrorBoundaryWrapper>
        <Screen />
      </ErrorBoundaryWrapper>,
    );
    await expect.element(page.getByRole('heading')).toBeVisible(); // of the page that replaces the screen
  });

  it('is reported, and counts as a failed run of the app', () => {
    expect(captureException).toHaveBeenCalledExactlyOnceWith(crash);
    expect(noteFailedRun).toHaveBeenCalledOnce();
  });

  it('appears again after "Reload App", even before the app has restarted', async () => {
    isBroken = false;

    await userEvent.click(page.getByRole('button', { name: 'Reload App' }));

    expect(restartApp).toHaveBeenCalledOnce(); // a mock that restarts nothing
    await expect.element(page.getByText('All is well')).toBeVisible();
  });

  // The second report is intended.
  it('is reported again when the user presses "Reload App", even if it then works', async () => {
    captureException.mockClear();
    isBroken = false;

    await userEvent.click(page.getByRole('button', { name: 'Reload App' }));

    expect(captureException).toHaveBeenCalledExactlyOnceWith(crash);
  });
});
