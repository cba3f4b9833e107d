import { memo } from 'react';
import { createRoot } from 'react-dom/client';
import { useTranslation } from 'react-i18next';
import { expect, test, vi } from 'vitest';
import { i18n } from './i18n';
import type { TranslationTable } from './tables';
import { TranslationEvents, translationEventManager } from './translationEventManager';
import { useTranslationUpdates } from './useTranslationUpdates';

const server = vi.hoisted(() => ({ table: undefined as TranslationTable | undefined }));
vi.mock('./translationManager', async () => {
  const { localLanguageResources } = await import('./tables');
  return {
    translationManager: { getTranslations: async () => server.table ?? localLanguageResources.en },
  };
});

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

test('newer texts are shown on open screens, and on those that are opened later', async () => {
  const publish = (title: string) => {
    server.table = { home: { title, your_devices: `${title} devices` } };
    translationEventManager.publish(TranslationEvents.UPDATE);
  };
  const page = document.createElement('div');
  const root = createRoot(page);
  const shows = (text: string) => vi.waitFor(() => expect(page.textContent).toBe(text));

  root.render(<App />);
  await shows('HomeYour devices');
  publish('Nest');
  await shows('NestNest devices');

  root.render(null);
  await shows('');
  publish('Den');
  root.render(<App />);
  await shows('DenDen devices');
  root.unmount();
});
