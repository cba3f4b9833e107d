import { useEffect, useReducer } from 'react';
import { i18n } from './i18n';
import { TranslationEvents, translationEventManager } from './translationEventManager';

/**
 * Brings newly downloaded texts onto the screen. Used once, by the component that draws the whole
 * app: it is drawn again, for texts that were read outside of `useTranslation`.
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
