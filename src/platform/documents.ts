import { callPhone } from './phoneLink';

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/**
 * The app's documents folder. Paths are relative to this folder, with "/" between names, and can't leave it: the phone
 * refuses "..", absolute paths and empty names.
 */
export const documents = {
  exists: (path: string): Promise<boolean> => callPhone('fileExists', path),
  read: (path: string): Promise<Uint8Array> => callPhone('fileRead', path),
  readText: async (path: string): Promise<string> => decoder.decode(await callPhone('fileRead', path)),
  write: (path: string, content: Uint8Array | string): Promise<void> =>
    callPhone('fileWrite', path, toBytes(content)),
  append: (path: string, content: Uint8Array | string): Promise<void> =>
    callPhone('fileAppend', path, toBytes(content)),
  rename: (from: string, to: string): Promise<void> => callPhone('fileRename', from, to),
  delete: (path: string): Promise<void> => callPhone('fileDelete', path),
  /** Returns the URL with which the page can show or play the file. */
  uri: (path: string): string => `/documents/${path.split('/').map(encodeURIComponent).join('/')}`,
};

function toBytes(content: Uint8Array | string): Uint8Array {
  return typeof content === 'string' ? encoder.encode(content) : content;
}
