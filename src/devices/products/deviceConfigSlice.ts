import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { isErrorDeviceConfig, type StoredDeviceConfig } from './productConfig';

/** The configuration of each product that the user has or had, by product id. */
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
  // Devices choose their product ids: a new map takes any of them as a plain key, "__proto__" too.
  reducers: {
    addDeviceConfig: (state, { payload }: PayloadAction<StoredDeviceConfig>) => ({
      ...state,
      [payload.productId]: payload,
    }),
    /** Overlays the stored configuration one level deep; a mere error record is replaced. */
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

/** Fetches the configurations of all products anew. */
export const configUpdateSignal = createAction('signal/configUpdate');

type WithDeviceConfig = Pick<StoreState, 'deviceConfig'>;

export const getDeviceConfig = (state: WithDeviceConfig): DeviceConfigState => state.deviceConfig;

/** The stored record, an error record included; never the copy that came with the app. */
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
