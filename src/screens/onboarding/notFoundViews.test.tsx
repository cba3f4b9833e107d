import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ScrollView } from '#/ui/scroll/ScrollView';
import { button } from '#/ui/testing/button';
import { ConnectApManuallyView, ConnectErrorView, SearchingErrorView } from './notFoundViews';

// The setup doesn't use these views. It shows `ErrorView` instead.
it('each view for a device that wasn’t found has a headline and a button', async () => {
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
  await button('Try again').click();
  await button('Continue').click();
  expect(presses).toEqual(['retry', 'next']);
  await expect.element(button('Search again')).toBeEnabled(); // A press only writes to the log.
});
