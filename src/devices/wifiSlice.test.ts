import { beforeEach, describe, expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { wifiActions, wifiSlice } from './wifiSlice';

describe('the password of the Wi-Fi "Home"', () => {
  beforeEach(() => {
    createTestStore([wifiSlice]);
    dispatch(wifiActions.setWifiCredentials({ ssid: 'Home', password: 'warm-welcome' }));
  });

  it('is kept if the user chooses "Home" again', () => {
    dispatch(wifiActions.setWifiSsid('Home'));
    expect(getState().wifi).toEqual({ ssid: 'Home', password: 'warm-welcome' });
  });

  it('is removed if the user chooses another network', () => {
    dispatch(wifiActions.setWifiSsid('Garden'));
    expect(getState().wifi).toEqual({ ssid: 'Garden', password: '' });
  });
});
