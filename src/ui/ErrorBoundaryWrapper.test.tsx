import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ErrorBoundaryWrapper } from './ErrorBoundaryWrapper';
import { renderInKit } from './kitPage/renderInKit';

const phone = vi.hoisted(() => ({ captureException: vi.fn(), restartApp: vi.fn(), noteFailedRun: vi.fn() }));
vi.mock('#/core/failedRuns', () => ({ noteFailedRun: phone.noteFailedRun }));
vi.mock('#/core/logging/crashReports', () => ({
  withCrashReporter: (use: (reporter: typeof phone) => void) => use(phone),
}));
vi.mock('#/platform/appState', async (original) => ({
  ...(await original<object>()),
  restartApp: phone.restartApp,
}));

let isBroken = true;
function Screen() {
  if (isBroken) throw new Error('No such lamp');
  return <Text>All is well</Text>;
}

test('a screen that crashes is reported and can be reloaded', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  renderInKit(
    <ErrorBoundaryWrapper>
      <Screen />
    </ErrorBoundaryWrapper>,
  );
  await expect.element(page.getByRole('heading')).toBeVisible();
  expect(phone.captureException).toHaveBeenCalledExactlyOnceWith(new Error('No such lamp'));
  expect(phone.noteFailedRun).toHaveBeenCalledOnce();
  isBroken = false;
  await userEvent.click(page.getByRole('button', { name: 'Reload App' }));
  expect(phone.restartApp).toHaveBeenCalledOnce();
  expect(phone.captureException).toHaveBeenCalledTimes(2);
  await expect.element(page.getByText('All is well')).toBeVisible();
});
