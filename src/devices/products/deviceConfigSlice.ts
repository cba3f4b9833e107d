import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { isErrorDeviceConfig, type StoredDeviceConfig } from './productConfig';

/** The configurations of all products that the user has or had, by product id. */
export type DeviceConfigState = Record<string, StoredDeviceConfig>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    deviceConfig: DeviceConfigState;
  }
}

const initialState: DeviceConfigState = {};

export const deviceConfigSlice = createSlice({
  name: 'deviceConfig',
  initialState,
  // Product ids come from devices, so one could be "__proto__". These reducers create new objects with computed keys,
  // in which even "__proto__" is a normal key.
  reducers: {
    addDeviceConfig: (state, { payload }: PayloadAction<StoredDeviceConfig>) => ({
      ...state,
      [payload.productId]: payload,
    }),
    /** Merges the configuration into the stored one, one level deep. If an error was stored instead, replaces it. */
    updateDeviceConfig: (state, { payload }: PayloadAction<StoredDeviceConfig>) => {
      const stored = ownEntry(state, payload.productId);
      return {
        ...state,
        [payload.productId]: isErrorDeviceConfig(stored) ? payload : { ...stored, ...payload },
      };
    },
    resetDeviceConfigs: () => initialState,
  },
});

export const deviceConfigActions = deviceConfigSlice.actions;

/** Fetches the configurations of all products again. */
export const configUpdateSignal = createAction('signal/configUpdate');

type WithDeviceConfig = Pick<StoreState, 'deviceConfig'>;

export const getDeviceConfig = (state: WithDeviceConfig): DeviceConfigState => state.deviceConfig;

/** Returns the stored record, which can be an error record. Never returns the configuration that came with the app. */
export const getDeviceConfigById =
  (productId: string | null | undefined) =>
  (state: WithDeviceConfig): StoredDeviceConfig | undefined =>
    ownEntry(state.deviceConfig, productId);

export const getDeviceTypeByProductId =
  (productId: string | null | undefined) =>
  (state: WithDeviceConfig): string | undefined => {
    const config = ownEntry(state.deviceConfig, productId);
    return isErrorDeviceConfig(config) ? undefined : config?.deviceTypeId;
  };
