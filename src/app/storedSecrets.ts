import type { AccountState } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoredSecret } from '#/core/store/stateStorage';
import type { DeviceRecord, DevicesState } from '#/devices/devicesSlice';
import type { WifiState } from '#/devices/wifiSlice';
import type { WaitingHome } from './waitingHome';

const accountToken: StoredSecret<AccountState> = {
  slice: 'account',
  key: 'tovra-account-token',
  split: ({ accountToken, ...rest }) => ({ rest: { ...rest, accountToken: '' }, secret: accountToken }),
  join: (rest, secret) => ({ ...rest, accountToken: secret }),
};

const wifiPassword: StoredSecret<WifiState> = {
  slice: 'wifi',
  key: 'tovra-wifi-password',
  split: ({ password, ...rest }) => ({ rest: { ...rest, password: '' }, secret: password }),
  join: (rest, secret) => ({ ...rest, password: secret }),
};

type DeviceKeys = Pick<DeviceRecord, 'aesKey' | 'accessToken'>;

/** The keys of all devices are stored as one text, so that those of removed devices disappear with the next write. */
const deviceKeys: StoredSecret<DevicesState> = {
  slice: 'devices',
  key: 'tovra-device-keys',
  split: (devices) => {
    const keys: Record<string, DeviceKeys> = {};
    const rest: DevicesState = {};
    for (const [id, { aesKey, accessToken, ...record }] of Object.entries(devices)) {
      rest[id] = record;
      if (aesKey || accessToken) keys[id] = { aesKey, accessToken };
    }
    return { rest, secret: Object.keys(keys).length ? JSON.stringify(keys) : '' };
  },
  join: (rest, secret) => {
    const keys: Record<string, DeviceKeys> = JSON.parse(secret);
    return Object.fromEntries(
      Object.entries(rest).map(([id, record]) => [id, { ...record, ...ownEntry(keys, id) }]),
    );
  },
};

/** The device keys of a home that is set aside until its owner logs in again. */
const waitingKeys: StoredSecret<WaitingHome> = {
  slice: 'waitingHome',
  key: 'tovra-waiting-device-keys',
  split({ slices, ...home }) {
    const { rest, secret } = deviceKeys.split((slices.devices ?? {}) as DevicesState);
    return { rest: { ...home, slices: { ...slices, devices: rest } }, secret };
  },
  join: ({ slices, ...home }, secret) => ({
    ...home,
    slices: { ...slices, devices: deviceKeys.join(slices.devices as DevicesState, secret) },
  }),
};

/** All secrets in the store. They must not be part of the plain stored state. */
export const storedSecrets = [accountToken, wifiPassword, deviceKeys, waitingKeys];
