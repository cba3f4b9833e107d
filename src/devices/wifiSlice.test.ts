import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { wifiActions, wifiSlice } from './wifiSlice';

describe('the password of the Wi-Fi "Home"', () => {
  const openStore = () => createTestStore([wifiSlice]);
  let store: ReturnType<typeof openStore>;
  beforeEach(() => {
    store = openStore();
    store.dispatch(wifiActions.setWifiCredentials({ ssid: 'Home', password: 'warm-welcome' }));
  });

  it('is kept if the user chooses "Home" again', () => {
    store.dispatch(wifiActions.setWifiSsid('Home'));
    expect(store.getState().wifi).toEqual({ ssid: 'Home', password: 'warm-welcome' });
  });

  it('is removed if the user chooses another network', () => {
    store.dispatch(wifiActions.setWifiSsid('Garden'));
    expect(store.getState().wifi).toEqual({ ssid: 'Garden', password: '' });
  });
});
