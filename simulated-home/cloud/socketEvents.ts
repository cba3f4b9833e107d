import type { Socket } from 'socket.io';
import type { Cloud } from './startCloud.ts';

/** What the cloud does when an app sends this event over its websocket. */
export const socketEvents: Record<string, (socket: Socket, payload: unknown, cloud: Cloud) => void> = {};
