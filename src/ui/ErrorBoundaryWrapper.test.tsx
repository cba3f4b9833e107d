/*
 * Tests what happens when a screen throws while it renders: the error is reported, the run is
 * noted as failed, and a button offers a restart. Each test starts with the crash screen already
 * visible, because `beforeEach` renders a broken screen and waits. The restart is mocked, so the
 * tests can see what is drawn after the button is pressed.
 */
import { Text } from 'react-native';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { noteFailedRun } from '#/core/failedRuns';
import { withCrashReporter } from '#/core/logging/crashReports';
import { restartApp } from '#/platform/appState';
import { ErrorBoundaryWrapper } from './ErrorBoundaryWrapper';
import { renderInKit } from './kitPage/renderInKit';
import { button } from './testing/button';

// Without these mocks, the app would really restart, and report its crashes.
vi.mock('#/core/failedRuns', { spy: true });
vi.mock('#/core/logging/crashReports', { spy: true });
vi.mock('#/platform/appState', { spy: true });

const crash = new Error('No such lamp');
/**
 * Read each time `Screen` renders, so a test can repair the screen after the crash.
 */
let isBroken: boolean;
function Screen() {
  if (isBroken) throw crash;
  return <Text>All is well</Text>;
}

describe('a screen that crashes', () => {
  const captureException = vi.fn();
  const reloadButton = button('Reload App');

  beforeEach(async () => {
    captureException.mockReset();
    // Passes a fake reporter to the callback at once, so that the reported errors can be read from
    // `captureException`.
    vi.mocked(withCrashReporter).mockImplementation((use) => use({ captureException } as never));
    vi.mocked(noteFailedRun).mockReset().mockResolvedValue();
    vi.mocked(restartApp).mockReset().mockReturnValue();
    vi.spyOn(console, 'error').mockImplementation(() => {}); // React logs the crash
    isBroken = true;
    renderInKit(
      <ErrorBoundaryWrapper>
        <Screen />
      </ErrorBoundaryWrapper>,
    );
    // Once the button is visible, the boundary has caught the error, and the tests can check the
    // calls without waiting.
    await expect.element(reloadButton).toBeVisible();
  });
  afterEach(() => vi.mocked(console.error).mockRestore());

  it('is reported, and counts as a failed run of the app', () => {
    expect(captureException.mock.calls).toEqual([[crash]]);
    expect(noteFailedRun).toHaveBeenCalledOnce();
  });

  it('is drawn again when the user presses "Reload App", while the app restarts', async () => {
    isBroken = false; // so that the screen doesn't crash again
    await userEvent.click(reloadButton);

    await expect.element(page.getByText('All is well')).toBeVisible();
    expect(restartApp).toHaveBeenCalledOnce();
  });

  it('is reported a second time when the user presses "Reload App"', async () => {
    // A screen that is still broken would throw again when it is redrawn, and add a third report.
    isBroken = false;
    await userEvent.click(reloadButton);

    expect(captureException.mock.calls).toEqual([[crash], [crash]]);
  });
});
