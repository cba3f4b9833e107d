import { io } from 'socket.io-client';

/** Replaces the live channel to the cloud in component tests, which have no cloud. It never opens. */
export const socket = io({ autoConnect: false });
