import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { AlexaDownloadRequiredView } from './AlexaDownloadRequiredView';

test('offers to download the Alexa app, or to log in without it', async () => {
  const handlers = { onDownloadAlexa: vi.fn(), onLoginWithAlexa: vi.fn() };
  renderInKit(<AlexaDownloadRequiredView {...handlers} />);
  await userEvent.click(page.getByRole('button', { name: 'Download Alexa App' }));
  expect(handlers.onDownloadAlexa).toHaveBeenCalledOnce();
  expect(handlers.onLoginWithAlexa).not.toHaveBeenCalled();
  await userEvent.click(page.getByRole('button', { name: 'Login with Alexa' }));
  expect(handlers.onLoginWithAlexa).toHaveBeenCalledOnce();
});
