import { configureStore } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { actionMirror } from './actionMirror';
import { debugSocket } from './debugSocket';

const sendToDebugServer = vi.spyOn(debugSocket, 'send');

describe('a developer’s debug server', () => {
  beforeEach(() => void sendToDebugServer.mockReset().mockReturnValue());

  it('receives each Redux action with the state before and after it', () => {
    const store = createStore();
    const stateBefore = store.getState();

    store.dispatch(accountActions.updateProfile({ id: 'ada' }));

    expect(sendToDebugServer).toHaveBeenCalledExactlyOnceWith('SUBSCRIBE_STORE_ACTION', {
      actionType: 'account/updateProfile',
      payload: { id: 'ada' },
      prev: stateBefore,
      next: store.getState(),
      ts: expect.any(Number),
    });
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
