import { describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button } from '#/control/testing/showScreens';
import { ErrorCodes } from '#/devices/errorCodes';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ErrorView } from './ErrorView';
import { ConnectApManuallyView, ConnectErrorView, SearchingErrorView } from './notFoundViews';
import { openStep } from './testing/openStep';

describe('the error of a step that can be skipped', () => {
  it('offers to skip the step, to try again and to get help', async () => {
    const [onSkip, onRetry, onInfo] = [vi.fn(), vi.fn(), vi.fn()];
    renderInKit(
      <ErrorView errorCode={ErrorCodes.CONNECT_TCP} onSkip={onSkip} onRetry={onRetry} onInfo={onInfo} />,
    );

    await button('Try again').click();
    expect(onRetry).toHaveBeenCalledOnce();
    await button('Do you need help?').click();
    expect(onInfo).toHaveBeenCalledOnce();
    expect(onSkip).not.toHaveBeenCalled();
    await button('Skip').click();
    expect(onSkip).toHaveBeenCalledOnce();
  });

  it('can’t be skipped at first, because an early press may have been meant for the previous step', async () => {
    renderInKit(<ErrorView errorCode={ErrorCodes.CONNECT_TCP} onSkip={() => {}} onRetry={() => {}} />);

    await expect.element(button('Skip')).toBeDisabled();
    await expect.element(button('Skip')).toBeEnabled();
  });
});

test('the error of a firmware update offers only to try again', async () => {
  const context = { error: { errorCode: ErrorCodes.UPDATE_FIRMWARE, message: '' } };
  const { events } = await openStep('ERROR', { context });

  await button('Try again').click();

  expect(events).toEqual([{ type: 'RETRY' }]);
  await expect.element(button('Skip')).not.toBeInTheDocument();
  await expect.element(button('Do you need help?')).not.toBeInTheDocument();
});

test.each<[string, { step: OnboardingSteps; name: string; event: OnboardingEvents }]>([
  // "Try again" repeats only what has failed.
  [
    'the phone has no Wi-Fi',
    { step: 'ERROR_WIFI_CONNECTION', name: 'Try again', event: { type: 'CHECK_AGAIN' } },
  ],
  [
    'the device doesn’t connect',
    { step: 'ERROR_DEVICE_CONNECTION', name: 'Try again', event: { type: 'RETRY_DEVICE_CONNECTION' } },
  ],
  [
    'the phone stays in the device’s Wi-Fi',
    { step: 'WIFI_RECONNECT_TIMEOUT', name: 'Next', event: { type: 'NEXT' } },
  ],
])('the setup can go on if %s', async (_, { step, name, event }) => {
  const { events } = await openStep(step);

  await button(name).click();

  expect(events).toEqual([event]);
});

// The setup doesn't show these views. It shows the errors above instead.
describe('the views for a device that wasn’t found', () => {
  it('let the user repeat the search', async () => {
    const onRetry = vi.fn();
    renderInKit(<SearchingErrorView handleRetry={onRetry} />);
    await expect.element(page.getByRole('heading', { name: 'No device found' })).toBeVisible();

    await button('Try again').click();

    expect(onRetry).toHaveBeenCalledOnce();
  });

  it('let the user continue after joining the device’s Wi-Fi in the phone’s settings', async () => {
    const onNext = vi.fn();
    renderInKit(<ConnectApManuallyView onNext={onNext} />);
    await expect.element(page.getByRole('heading', { name: 'Connect manually' })).toBeVisible();

    await button('Continue').click();

    expect(onNext).toHaveBeenCalledOnce();
  });

  it('offer another search after a failed connection', async () => {
    renderInKit(<ConnectErrorView />);

    await expect.element(page.getByRole('heading', { name: 'Connect device' })).toBeVisible();
    await expect.element(button('Search again')).toBeEnabled(); // A press only writes to the log.
  });
});
