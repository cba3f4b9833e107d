import { useEffect, useReducer } from 'react';
import { i18n } from './i18n';
import { TranslationEvents, translationEventManager } from './translationEventManager';

/**
 * Renders the calling component again after new texts were downloaded. Use this only in the component that renders the
 * whole app, so that texts read without `useTranslation` are updated, too.
 */
export function useTranslationUpdates(): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(
    () =>
      translationEventManager.register(TranslationEvents.UPDATE, () => {
        void i18n.reloadResources().then(redraw);
      }),
    [],
  );
}
