import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ErrorCodes } from '#/devices/errorCodes';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ScrollView } from '#/ui/scroll/ScrollView';
import { button } from '#/ui/testing/button';
import { ErrorView } from './ErrorView';
import { ConnectApManuallyView, ConnectErrorView, SearchingErrorView } from './notFoundViews';
import { openStep } from './testing/openStep';

// "Try again" repeats only what has failed.
test.each([
  { step: 'ERROR', press: 'Try again', event: 'RETRY' },
  { step: 'ERROR_WIFI_CONNECTION', press: 'Try again', event: 'CHECK_AGAIN' },
  { step: 'ERROR_DEVICE_CONNECTION', press: 'Try again', event: 'RETRY_DEVICE_CONNECTION' },
  { step: 'WIFI_RECONNECT_TIMEOUT', press: 'Next', event: 'NEXT' }, // the phone has stayed in the device's Wi-Fi
] as const)('the setup can go on after the step $step', async ({ step, press, event }) => {
  const { events } = await openStep(step);

  await button(press).click();

  expect(events).toEqual([{ type: event }]);
});

test('an error can’t be left at first, because an early press may have been meant for the previous step', async () => {
  await openStep('ERROR');

  await expect.element(button('Try again')).toBeDisabled();
  await expect.element(button('Try again')).toBeEnabled();
});

test('the error of a firmware update offers only to try again', async () => {
  await openStep('ERROR', { context: { error: { errorCode: ErrorCodes.UPDATE_FIRMWARE, message: '' } } });

  await expect.element(button('Try again')).toBeVisible();
  await expect.element(button('Skip')).not.toBeInTheDocument();
  await expect.element(button('Do you need help?')).not.toBeInTheDocument();
});

test('the error of a step that can be skipped offers to skip it, to try again and to get help', async () => {
  const choices: string[] = [];
  renderInKit(
    <ErrorView
      errorCode={ErrorCodes.CONNECT_TCP}
      onSkip={() => choices.push('skip')}
      onRetry={() => choices.push('retry')}
      onInfo={() => choices.push('help')}
    />,
  );

  await button('Try again').click();
  await button('Do you need help?').click();
  await button('Skip').click();

  expect(choices).toEqual(['retry', 'help', 'skip']);
});

test('the unused views of `notFoundViews` have a headline and a button', async () => {
  const presses: string[] = [];
  renderInKit(
    <ScrollView>
      <SearchingErrorView handleRetry={() => presses.push('retry')} />
      <ConnectApManuallyView onNext={() => presses.push('next')} />
      <ConnectErrorView />
    </ScrollView>,
  );

  for (const name of ['No device found', 'Connect manually', 'Connect device'])
    await expect.element(page.getByRole('heading', { name })).toBeVisible();
  for (const name of ['Try again', 'Continue', 'Search again']) await button(name).click();
  expect(presses).toEqual(['retry', 'next']); // "Search again" only writes to the log.
});
