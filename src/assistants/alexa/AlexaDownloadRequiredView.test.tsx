import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { AlexaDownloadRequiredView } from './AlexaDownloadRequiredView';

test('offers the app of Alexa and the way around it', async () => {
  const ways = { onDownloadAlexa: vi.fn(), onLoginWithAlexa: vi.fn() };
  renderInKit(<AlexaDownloadRequiredView {...ways} />);
  await userEvent.click(page.getByRole('button', { name: 'Download Alexa App' }));
  expect(ways.onDownloadAlexa).toHaveBeenCalledOnce();
  expect(ways.onLoginWithAlexa).not.toHaveBeenCalled();
  await userEvent.click(page.getByRole('button', { name: 'Login with Alexa' }));
  expect(ways.onLoginWithAlexa).toHaveBeenCalledOnce();
});
