import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { AlexaDownloadRequiredView } from './AlexaDownloadRequiredView';

// `AlexaScreen` doesn't use this view. It has a download button of its own, for linked users.
test('a user without the Alexa app can download it, or log in on Alexa’s web page', async () => {
  const handlers = { onDownloadAlexa: vi.fn(), onLoginWithAlexa: vi.fn() };
  renderInKit(<AlexaDownloadRequiredView {...handlers} />);

  await userEvent.click(page.getByRole('button', { name: 'Download Alexa App' }));
  expect(handlers.onDownloadAlexa).toHaveBeenCalledOnce();
  expect(handlers.onLoginWithAlexa).not.toHaveBeenCalled();

  await userEvent.click(page.getByRole('button', { name: 'Login with Alexa' }));
  expect(handlers.onLoginWithAlexa).toHaveBeenCalledOnce();
});
