import { expect, test } from 'vitest';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { button } from '#/ui/testing/button';
import { AlexaDownloadRequiredView } from './AlexaDownloadRequiredView';

test('the unused `AlexaDownloadRequiredView` offers a login on the web and the download', async () => {
  const choices: string[] = [];
  renderInKit(
    <AlexaDownloadRequiredView
      onLoginWithAlexa={() => choices.push('login')}
      onDownloadAlexa={() => choices.push('download')}
    />,
  );

  await button('Login with Alexa').click();
  await button('Download Alexa App').click();

  expect(choices).toEqual(['login', 'download']);
});
