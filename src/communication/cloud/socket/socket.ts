import { io } from 'socket.io-client';
import { WEBSOCKET_URL } from '#/core/environment';
import { keepOpen, openAnewInEachNetwork } from './keepOpen';

/**
 * The live channel to the cloud, open as long as the app runs. Its address belongs to the build:
 * the admin's choice of another cloud does not move it.
 */
export const socket = io(WEBSOCKET_URL, { transports: ['websocket'], upgrade: false, forceNew: true });

// What was said while nobody heard it is out of date, and would undo what others have changed since.
socket.io.on('open', () => {
  socket.sendBuffer = [];
});

keepOpen(socket);
openAnewInEachNetwork(socket);
