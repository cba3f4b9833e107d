import type { Socket } from 'socket.io';

/**
 * The way between a phone and the cloud has changed, as when the phone takes another network. What
 * either says on the channel that was open is lost from now on, and neither notices before it misses
 * the other's pings. Answers how to let both know at once.
 */
export function loseChannel({ request }: Socket): () => void {
  const line = request.socket;
  line.removeAllListeners('data');
  line.resume();
  line.write = (...given: unknown[]) => {
    const tellSent = given.at(-1);
    if (typeof tellSent === 'function') queueMicrotask(() => tellSent());
    return true;
  };
  return () => line.destroy();
}
