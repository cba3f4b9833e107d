import { type KeyValueStorage, openStorage } from '#/platform/storage';

/** The app's one key-value storage; every storage key of the app lives in it. */
export const appAsyncStorage: KeyValueStorage = openStorage('tovraAppStorage');
