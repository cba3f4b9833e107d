import { callPhone, phoneLink } from './phoneLink';

/**
 * Serves the documents folder to the local network. A file's URL is its path, followed by "?token=" and the token.
 * There is only one server, so a new start replaces it. Returns the phone's address.
 */
export const startFileServer = async (port: number, token: string): Promise<string> =>
  (await callPhone('fileServerStart', port, token)).address;

export const stopFileServer = (): Promise<void> => callPhone('fileServerStop');

/** Calls the listener when the connection to the phone is lost, because that ends the server, too. */
export const onFileServerLost = (listener: () => void): (() => void) =>
  phoneLink.onStateChange((state) => state !== 'connected' && listener());
