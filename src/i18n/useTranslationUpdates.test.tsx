/*
 * Checks in a real browser that downloaded texts reach the screen in two ways: through
 * `useTranslation`, and through direct reads that need `App` to render again. `download` replaces
 * the texts and publishes the event, whereupon `useTranslationUpdates` reloads the resources and
 * redraws `App`.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from '#/platform/testing/drawPage';
import { i18n } from './i18n';
import type { TranslationTable } from './tables';
import { TranslationEvents, translationEventManager } from './translationEventManager';
import { useTranslationUpdates } from './useTranslationUpdates';

/** The texts that the app has downloaded. It has built-in ones for everything that is missing here. */
const downloaded = vi.hoisted(() => ({ texts: {} as TranslationTable }));
vi.mock('./translationManager', () => ({
  translationManager: { getTranslations: async () => downloaded.texts },
}));

/** Most components read their texts with this hook. */
const Headline = memo(function Headline() {
  // `memo` without props keeps this component from rendering along with `App`, so the headline
  // changes only if `useTranslation` itself notices the new texts.
  const { t } = useTranslation('home');
  return <h1>{t('home:title')}</h1>;
});

/** Some texts are read directly, and only change when the whole app renders again. */
function App() {
  useTranslationUpdates();
  return (
    <>
      <Headline />
      <p>{i18n.t('home:your_devices')}</p>
    </>
  );
}

/**
 * Locators search the page anew at each use, so they can be created before anything is drawn.
 */
const headline = page.getByRole('heading');
const paragraph = page.getByRole('paragraph');

describe('texts that the app has just downloaded', () => {
  beforeEach(async () => {
    download({ home: { title: 'Old home', your_devices: 'Old devices' } });
    drawPage(<App />);
    // Waiting for the old texts ensures that the next download has to replace something visible.
    await expect.element(headline).toHaveTextContent('Old home');
    await expect.element(paragraph).toHaveTextContent('Old devices');
  });

  it('are shown on open screens', async () => {
    download({ home: { title: 'Nest', your_devices: 'Nest devices' } });
    await expect.element(headline).toHaveTextContent('Nest');
    await expect.element(paragraph).toHaveTextContent('Nest devices');
  });

  it('are shown on screens that are opened later', async () => {
    const noScreen = null;
    drawPage(noScreen);
    // Published before the new `App` registers its handler. `register` remembers the event and
    // calls the handler at once.
    download({ home: { title: 'Den', your_devices: 'Den devices' } });

    drawPage(<App />);
    await expect.element(headline).toHaveTextContent('Den');
    await expect.element(paragraph).toHaveTextContent('Den devices');
  });
});

function download(texts: TranslationTable) {
  // Must precede `publish`, whose handlers start to reload the texts.
  downloaded.texts = texts;
  translationEventManager.publish(TranslationEvents.UPDATE);
}
