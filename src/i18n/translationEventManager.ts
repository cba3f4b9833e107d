import { createEmitter } from '#/platform/emitter';

export const TranslationEvents = {
  /** Newer texts have been downloaded and stored. */
  UPDATE: 'update',
} as const;
export type TranslationEvents = (typeof TranslationEvents)[keyof typeof TranslationEvents];

const updates = createEmitter<[TranslationEvents]>();
const published = new Set<TranslationEvents>();

/** Carries the news of newer texts to whoever draws the app. */
export const translationEventManager = {
  /**
   * Adds a handler and returns the function that removes it. The download may end before the
   * first screen stands, so a handler that comes after an event still hears of it.
   */
  register(event: TranslationEvents, handler: () => void): () => void {
    if (published.has(event)) handler();
    return updates.listen((which) => {
      if (which === event) handler();
    });
  },
  publish(event: TranslationEvents): void {
    published.add(event);
    updates.emit(event);
  },
};
