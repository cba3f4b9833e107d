import { configureStore } from '@reduxjs/toolkit';
import { beforeEach, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { actionMirror } from './actionMirror';

const sendToDebugServer = vi.hoisted(() => vi.fn());
vi.mock('./debugSocket', async (original) => ({
  ...(await original<object>()),
  debugSocket: { send: sendToDebugServer },
}));

const devices = { lamp: { name: 'Lamp', aesKey: 'secret-key', accessToken: 'secret-token' } };
const createStore = () =>
  configureStore({
    reducer: { account: accountSlice.reducer, devices: () => devices },
    middleware: (defaults) => defaults().concat(actionMirror),
  });

beforeEach(() => sendToDebugServer.mockReset());

it('sends each action with the state before and after it', () => {
  createStore().dispatch(accountActions.updateProfile({ id: 'ada' }));
  expect(sendToDebugServer).toHaveBeenCalledOnce();
  expect(sendToDebugServer.mock.calls[0]).toMatchObject([
    'SUBSCRIBE_STORE_ACTION',
    {
      actionType: 'account/updateProfile',
      payload: { id: 'ada' },
      prev: { devices: { lamp: { name: 'Lamp' } } },
      next: { account: { user: { id: 'ada' } } },
    },
  ]);
  expect(sendToDebugServer.mock.calls[0]![1].prev.account.user.id).toBeUndefined();
});

it('sends no secrets', () => {
  const store = createStore();
  store.dispatch(accountActions.setAccountToken('secret-login'));
  store.dispatch({ type: 'wifi/setWifiCredentials', payload: { ssid: 'home', password: 'secret-password' } });

  expect(sendToDebugServer).toHaveBeenCalledTimes(2);
  expect(sendToDebugServer.mock.calls[1]![1].payload.ssid).toBe('home');
  expect(JSON.stringify(sendToDebugServer.mock.calls)).not.toContain('secret');
});

it('leaves out actions that are dispatched many times a second', () => {
  createStore().dispatch({ type: 'signal/audioStream' });
  expect(sendToDebugServer).not.toHaveBeenCalled();
});
