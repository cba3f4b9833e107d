import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from '#/platform/testing/drawPage';
import { i18n } from './i18n';
import type { TranslationTable } from './tables';
import { TranslationEvents, translationEventManager } from './translationEventManager';
import { useTranslationUpdates } from './useTranslationUpdates';

const server = vi.hoisted(() => ({ texts: undefined as TranslationTable | undefined }));
vi.mock('./translationManager', async () => {
  const { localLanguageResources } = await import('./tables');
  return {
    translationManager: { getTranslations: async () => server.texts ?? localLanguageResources.en },
  };
});

/** Renders again only if its own hook notices new texts. */
const Headline = memo(function Headline() {
  const { t } = useTranslation('home');
  return <h1>{t('home:title')}</h1>;
});

function App() {
  useTranslationUpdates();
  return (
    <>
      <Headline />
      <p>{i18n.t('home:your_devices')}</p>
    </>
  );
}

beforeEach(() => {
  server.texts = undefined;
  drawPage(<App />);
});

it('newer texts are shown on open screens', async () => {
  await expect.element(page.getByRole('heading')).toHaveTextContent('Home');

  publish({ home: { title: 'Nest', your_devices: 'Nest devices' } });

  await expect.element(page.getByRole('heading')).toHaveTextContent('Nest');
  await expect.element(page.getByText('Nest devices')).toBeVisible();
});

it('newer texts are shown on screens that are opened later', async () => {
  drawPage(null);
  publish({ home: { title: 'Den', your_devices: 'Den devices' } });
  drawPage(<App />);

  await expect.element(page.getByRole('heading')).toHaveTextContent('Den');
  await expect.element(page.getByText('Den devices')).toBeVisible();
});

function publish(texts: TranslationTable) {
  server.texts = texts;
  translationEventManager.publish(TranslationEvents.UPDATE);
}
