import type { Socket } from 'socket.io';

/**
 * Simulates a connection that is lost without notice, such as when the phone changes to another network. All further
 * data in both directions is lost, and neither side notices until pings are missing. Returns a function that closes the
 * connection, so that both sides notice at once.
 */
export function loseChannel({ request }: Socket): () => void {
  const socket = request.socket;
  socket.removeAllListeners('data');
  socket.resume();
  socket.write = (...args: unknown[]) => {
    const onSent = args.at(-1);
    if (typeof onSent === 'function') queueMicrotask(() => onSent());
    return true;
  };
  return () => socket.destroy();
}
