import { configureStore } from '@reduxjs/toolkit';
import { expect, test, vi } from 'vitest';
import { fetchDeviceHistoryById, getHistory, historySlice } from './historySlice';

const getDeviceHistory = vi.hoisted(() => vi.fn());
vi.mock('#/communication/cloud/api/cloudService', () => ({ cloudService: { getDeviceHistory } }));

test('the history keeps cleaning runs that lack one of their values', async () => {
  const run = { time: '08:15', cleanedFor: 42, areaCleaned: '37.80', mapId: '7' };
  const runs = [
    run,
    { ...run, time: undefined },
    { ...run, cleanedFor: undefined },
    { ...run, areaCleaned: undefined },
    { ...run, mapId: undefined },
  ];
  getDeviceHistory.mockResolvedValue({ '2024-06-01': runs });
  const store = configureStore({
    reducer: { history: historySlice.reducer, account: () => ({ accountToken: 'token' }) },
  });

  await store.dispatch(fetchDeviceHistoryById('vacuum'));

  expect(getHistory('vacuum')(store.getState())?.data['2024-06-01']).toHaveLength(5);
});
