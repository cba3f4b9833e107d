import { describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ErrorCodes } from '#/devices/errorCodes';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ErrorView } from './ErrorView';
import { ConnectApManuallyView, ConnectErrorView, SearchingErrorView } from './notFoundViews';

const button = (name: string) => page.getByRole('button', { name, exact: true });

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
  const onRetry = vi.fn();
  renderInKit(<ErrorView errorCode={ErrorCodes.UPDATE_FIRMWARE} onRetry={onRetry} />);

  await button('Try again').click();

  expect(onRetry).toHaveBeenCalledOnce();
  await expect.element(button('Skip')).not.toBeInTheDocument();
  await expect.element(button('Do you need help?')).not.toBeInTheDocument();
});

test('a device that was not found can be searched again', async () => {
  const handleRetry = vi.fn();
  renderInKit(<SearchingErrorView handleRetry={handleRetry} />);
  await expect.element(page.getByRole('heading', { name: 'No device found' })).toBeVisible();

  await button('Try again').click();

  expect(handleRetry).toHaveBeenCalledOnce();
});

test('the user can continue after joining the Wi-Fi of the device', async () => {
  const onNext = vi.fn();
  renderInKit(<ConnectApManuallyView onNext={onNext} />);
  await expect.element(page.getByRole('heading', { name: 'Connect manually' })).toBeVisible();

  await button('Continue').click();

  expect(onNext).toHaveBeenCalledOnce();
});

// A press on this button only writes to the log.
test('the view for a device that could not be connected has a button to search again', async () => {
  renderInKit(<ConnectErrorView />);

  await expect.element(page.getByRole('heading', { name: 'Connect device' })).toBeVisible();
  await expect.element(button('Search again')).toBeEnabled();
});
