import { configureStore } from '@reduxjs/toolkit';
import { expect, test, vi } from 'vitest';
import { fetchDeviceHistoryById, getHistory, historySlice } from './historySlice';

const getDeviceHistory = vi.hoisted(() => vi.fn());
vi.mock('#/communication/cloud/api/cloudService', () => ({ cloudService: { getDeviceHistory } }));

test('keeps a run that lacks a value together with the other runs of its day', async () => {
  const store = configureStore({
    reducer: { history: historySlice.reducer, account: () => ({ accountToken: 'token' }) },
  });
  const whole = { time: '08:15', cleanedFor: 42, areaCleaned: '37.80', mapId: '7' };
  const runs = [whole, ...Object.keys(whole).map((left) => ({ ...whole, [left]: undefined }))];
  // Removes the keys without a value, as a real response would.
  getDeviceHistory.mockResolvedValue(JSON.parse(JSON.stringify({ '2024-06-01': runs })));
  await store.dispatch(fetchDeviceHistoryById('vacuum'));
  expect(getHistory('vacuum')(store.getState())?.data['2024-06-01']).toHaveLength(runs.length);
});
