import { type KeyValueStorage, openStorage } from '#/platform/storage';

/** The app's key-value storage, for everything except secrets. */
export const appAsyncStorage: KeyValueStorage = openStorage('tovraAppStorage');
