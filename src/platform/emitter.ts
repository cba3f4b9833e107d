type Listener<A extends unknown[]> = (...args: A) => void;

/** Listeners may be added and removed while an event is being emitted. */
export interface Emitter<A extends unknown[]> {
  /** Adds a listener and returns the function that removes it. */
  listen(listener: Listener<A>): () => void;
  emit(...args: A): void;
}

export function createEmitter<A extends unknown[]>(): Emitter<A> {
  const listeners = new Set<Listener<A>>();
  return {
    listen(listener) {
      // The same function may be added twice, so each subscription gets an entry of its own.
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
          // The other listeners still get the event, and the error is reported like any uncaught one.
          queueMicrotask(() => {
            throw error;
          });
        }
      }
    },
  };
}
