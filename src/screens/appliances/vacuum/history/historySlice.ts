import { createAsyncThunk, createSlice } from '@reduxjs/toolkit';
import { z } from 'zod';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { getAccountToken } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';

const quantity = z.union([z.number(), z.string()]).optional().catch(undefined);

const runSchema = z.object({
  /** As the cloud writes it. */
  time: z.coerce.string().catch(''),
  /** Minutes. */
  cleanedFor: quantity,
  /** Square metres. */
  areaCleaned: quantity,
  mapId: z.unknown().optional(),
});

/** The days in the cloud's order, each with its runs. */
const daysSchema = z.record(z.string(), z.array(runSchema).catch([]));

export type CleaningRun = z.infer<typeof runSchema>;

interface DeviceHistory {
  data: Record<string, CleaningRun[]>;
  /** When it was last fetched or deleted. */
  updatedAt: number;
}

/** By cloud device id. */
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

/** What the robot vacuums have cleaned, as the cloud has told it. */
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
