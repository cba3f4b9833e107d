import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';

/** Creates an empty store, in which clients look up the account and their device's record. */
export const createClientStore = () => createTestStore([accountSlice, devicesSlice]);
