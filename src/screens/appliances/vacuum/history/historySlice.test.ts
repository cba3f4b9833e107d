import { configureStore } from '@reduxjs/toolkit';
import { expect, test, vi } from 'vitest';
import { fetchDeviceHistoryById, getHistory, historySlice } from './historySlice';

const getDeviceHistory = vi.hoisted(() => vi.fn());
vi.mock('#/communication/cloud/api/cloudService', () => ({ cloudService: { getDeviceHistory } }));

test('a cleaning run without one of its values is kept, and so are the other runs of the day', async () => {
  const store = configureStore({
    reducer: { history: historySlice.reducer, account: () => ({ accountToken: 'token' }) },
  });
  const whole = { time: '08:15', cleanedFor: 42, areaCleaned: '37.80', mapId: '7' };
  const runs = [whole, ...Object.keys(whole).map((missing) => ({ ...whole, [missing]: undefined }))];
  // Like a real response, JSON leaves out keys without a value.
  getDeviceHistory.mockResolvedValue(JSON.parse(JSON.stringify({ '2024-06-01': runs })));
  await store.dispatch(fetchDeviceHistoryById('vacuum'));
  expect(getHistory('vacuum')(store.getState())?.data['2024-06-01']).toHaveLength(runs.length);
});
