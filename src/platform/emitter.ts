type Listener<A extends unknown[]> = (...args: A) => void;

/** A small typed event source. Listeners may come and leave while an event is being told. */
export interface Emitter<A extends unknown[]> {
  /** Adds a listener and returns the function that removes it. */
  listen(listener: Listener<A>): () => void;
  emit(...args: A): void;
}

export function createEmitter<A extends unknown[]>(): Emitter<A> {
  const listeners = new Set<Listener<A>>();
  return {
    listen(listener) {
      // One function may listen twice, so each subscription is an entry of its own.
      const entry: Listener<A> = (...args) => listener(...args);
      listeners.add(entry);
      return () => listeners.delete(entry);
    },
    emit(...args) {
      for (const listener of [...listeners]) {
        if (!listeners.has(listener)) continue;
        try {
          listener(...args);
        } catch (error) {
          // The others hear the event all the same, and the fault is reported like any uncaught one.
          queueMicrotask(() => {
            throw error;
          });
        }
      }
    },
  };
}
