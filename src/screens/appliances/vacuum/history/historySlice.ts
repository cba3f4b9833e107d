import { createAsyncThunk, createSlice } from '@reduxjs/toolkit';
import { z } from 'zod';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { getAccountToken } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';

const quantity = z.union([z.number(), z.string()]).optional().catch(undefined);

const runSchema = z.object({
  /** The time of day, as formatted by the cloud. */
  time: z.coerce.string().catch(''),
  /** In minutes. */
  cleanedFor: quantity,
  /** In square metres. */
  areaCleaned: quantity,
  mapId: z.unknown().optional(),
});

/** The cleaning runs by day. The days keep the order of the response. */
const daysSchema = z.record(z.string(), z.array(runSchema).catch([]));

export type CleaningRun = z.infer<typeof runSchema>;

interface DeviceHistory {
  data: Record<string, CleaningRun[]>;
  /** When the history was last fetched or deleted. */
  updatedAt: number;
}

/** The cleaning histories, by cloud device id. */
type HistoryState = Record<string, DeviceHistory>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    history: HistoryState;
  }
}

const tokenOf = (getState: () => unknown) => getAccountToken(getState() as StoreState);

export const fetchDeviceHistoryById = createAsyncThunk(
  'deviceHistory/fetchById',
  async (cloudDeviceId: string, { getState }) =>
    daysSchema.parse(await cloudService.getDeviceHistory(tokenOf(getState), cloudDeviceId)),
);

export const deleteDeviceHistoryById = createAsyncThunk(
  'deviceHistory/deleteById',
  async (cloudDeviceId: string, { getState }) => {
    await cloudService.deleteDeviceHistory(tokenOf(getState), cloudDeviceId);
  },
);

export const historySlice = createSlice({
  name: 'history',
  initialState: {} as HistoryState,
  reducers: {},
  extraReducers: (builder) =>
    builder
      .addCase(fetchDeviceHistoryById.fulfilled, (state, { payload, meta }) => {
        state[meta.arg] = { data: payload, updatedAt: Date.now() };
      })
      .addCase(deleteDeviceHistoryById.fulfilled, (state, { meta }) => {
        state[meta.arg] = { data: {}, updatedAt: Date.now() };
      })
      .addCase(deviceActions.removeDevice, (state, { payload }) => {
        if (payload.cloudDeviceId) delete state[payload.cloudDeviceId];
      }),
});

export const getHistory =
  (cloudDeviceId: string | undefined) =>
  ({ history }: Pick<StoreState, 'history'>): DeviceHistory | undefined =>
    ownEntry(history, cloudDeviceId);
