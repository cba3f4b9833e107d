import { configureStore } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { actionMirror } from './actionMirror';

const sendToDebugServer = vi.hoisted(() => vi.fn());
vi.mock('./debugSocket', async (original) => ({
  ...(await original<object>()),
  debugSocket: { send: sendToDebugServer },
}));

describe('a developer’s debug server', () => {
  beforeEach(() => sendToDebugServer.mockReset());

  it('receives each action with the state before and after it', () => {
    createStore().dispatch(accountActions.updateProfile({ id: 'ada' }));

    expect(sendToDebugServer).toHaveBeenCalledOnce();
    const [event, { actionType, payload, prev, next }] = sendToDebugServer.mock.calls[0]!;
    expect(event).toBe('SUBSCRIBE_STORE_ACTION');
    expect({ actionType, payload }).toEqual({
      actionType: 'account/updateProfile',
      payload: { id: 'ada' },
    });
    expect(prev.account.user.id).toBeUndefined();
    expect(next.account.user.id).toBe('ada');
  });

  it('receives no secrets', () => {
    const store = createStore({ lamp: { aesKey: 'secret-key', accessToken: 'secret-token', name: 'Lamp' } });
    store.dispatch(accountActions.setAccountToken('secret-login'));
    store.dispatch({
      type: 'wifi/setWifiCredentials', // when the user enters the home network
      payload: { ssid: 'home', password: 'secret-password' },
    });

    expect(sendToDebugServer).toHaveBeenCalledTimes(2);
    const everything = JSON.stringify(sendToDebugServer.mock.calls);
    expect(everything).toContain('"name":"Lamp"');
    expect(everything).toContain('"ssid":"home"');
    expect(everything).not.toContain('secret');
  });

  it('receives no actions for music, which are dispatched many times a second', () => {
    const colorOfMusic = { type: 'signal/audioStream' };
    createStore().dispatch(colorOfMusic);
    expect(sendToDebugServer).not.toHaveBeenCalled();
  });
});

function createStore(devices: object = {}) {
  return configureStore({
    reducer: { account: accountSlice.reducer, devices: () => devices },
    middleware: (defaults) => defaults().concat(actionMirror),
  });
}
