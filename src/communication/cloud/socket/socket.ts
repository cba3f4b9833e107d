import { io } from 'socket.io-client';
import { WEBSOCKET_URL } from '#/core/environment';
import { reconnectOnNetworkChange, reconnectWithBackoff } from './reconnectWithBackoff';

/**
 * The live channel to the cloud, which is open while the app runs. Its address is fixed in the build, so it stays the
 * same if the admin selects another cloud.
 */
export const socket = io(WEBSOCKET_URL, { transports: ['websocket'], upgrade: false, forceNew: true });

// Discard what was queued while the channel was down. It is outdated, and would undo what others have changed since.
socket.io.on('open', () => {
  socket.sendBuffer = [];
});

reconnectWithBackoff(socket);
reconnectOnNetworkChange(socket);
