import { io, type Socket } from 'socket.io-client';
import { DEBUG_SERVER_IP } from '../environment';

/** The event names that the debug server listens to. */
export const SUBSCRIBE_EVENTS = {
  CONSOLE: 'SUBSCRIBE_CONSOLE',
  NETWORK_REQUEST: 'SUBSCRIBE_NETWORK_REQUEST',
  STORE_ACTION: 'SUBSCRIBE_STORE_ACTION',
  SMALL_STORE_ACTION: 'SUBSCRIBE_SMALL_STORE_ACTION',
} as const;
export type DebugEvent = (typeof SUBSCRIBE_EVENTS)[keyof typeof SUBSCRIBE_EVENTS];

let socket: Socket | null = null;

/** Sends what happens in the app to a developer's machine. Connects when the first event is sent. */
export const debugSocket = {
  send(event: DebugEvent, payload: Record<string, unknown>): void {
    if (!DEBUG_SERVER_IP) return;
    let plain: unknown;
    try {
      plain = JSON.parse(JSON.stringify(payload));
    } catch {
      return; // a value that can't be serialised, such as a circular reference
    }
    socket ??= io(`http://${DEBUG_SERVER_IP}:2510`, {
      transports: ['websocket'],
      upgrade: false,
      forceNew: true,
    });
    // Until it is connected, the socket buffers events in their order.
    socket.emit(event, plain);
  },
};
