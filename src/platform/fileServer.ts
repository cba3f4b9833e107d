import { callPhone, phoneLink } from './phoneLink';

/**
 * Lets others in the network fetch what lies in the documents folder: under its path, with "?token=" and
 * the token behind it. There is one server, and a new start takes its place. Answers the phone's address.
 */
export const startFileServer = async (port: number, token: string): Promise<string> =>
  (await callPhone('fileServerStart', port, token)).address;

export const stopFileServer = (): Promise<void> => callPhone('fileServerStop');

/** The server ends with the link to the phone. */
export const onFileServerLost = (listener: () => void): (() => void) =>
  phoneLink.onStateChange((state) => state !== 'connected' && listener());
