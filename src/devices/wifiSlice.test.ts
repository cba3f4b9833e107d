import { expect, it } from 'vitest';
import { wifiActions, wifiSlice } from './wifiSlice';

it.each([
  ['keeps the password if the network stays the same', 'Home', 'warm-welcome'],
  ['removes the password if the network changes', 'Garden', ''],
])('%s', (_, ssid, password) => {
  const remembered = wifiSlice.reducer(
    undefined,
    wifiActions.setWifiCredentials({ ssid: 'Home', password: 'warm-welcome' }),
  );
  expect(wifiSlice.reducer(remembered, wifiActions.setWifiSsid(ssid))).toEqual({ ssid, password });
});
