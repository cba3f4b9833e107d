import { createEmitter } from '#/platform/emitter';

export const TranslationEvents = {
  /** Emitted when newer texts have been downloaded and stored. */
  UPDATE: 'update',
} as const;
export type TranslationEvents = (typeof TranslationEvents)[keyof typeof TranslationEvents];

const updates = createEmitter<[TranslationEvents]>();
const published = new Set<TranslationEvents>();

export const translationEventManager = {
  /**
   * Adds a handler, and returns a function that removes it. The download may end before the first screen is rendered,
   * so the handler is called at once if the event has already been published.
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
