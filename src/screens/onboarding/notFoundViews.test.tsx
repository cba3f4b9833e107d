import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { button } from '#/ui/testing/button';
import { ConnectApManuallyView, ConnectErrorView, SearchingErrorView } from './notFoundViews';

// The setup doesn't use these views. It shows `ErrorView` instead.

const onPress = vi.fn();

it.each([
  [
    'a device that wasn’t found can be searched again',
    { view: <SearchingErrorView handleRetry={onPress} />, headline: 'No device found', name: 'Try again' },
  ],
  [
    'the setup can go on after the user has joined the device’s Wi-Fi in the phone’s settings',
    { view: <ConnectApManuallyView onNext={onPress} />, headline: 'Connect manually', name: 'Continue' },
  ],
])('%s', async (_, { view, headline, name }) => {
  onPress.mockClear();
  renderInKit(view);
  await expect.element(page.getByRole('heading', { name: headline })).toBeVisible();

  await button(name).click();

  expect(onPress).toHaveBeenCalledOnce();
});

it('the view for a failed connection has a button for another search', async () => {
  renderInKit(<ConnectErrorView />);

  await expect.element(page.getByRole('heading', { name: 'Connect device' })).toBeVisible();
  await expect.element(button('Search again')).toBeEnabled(); // A press only writes to the log.
});
