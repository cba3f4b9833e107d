import { expect, it } from 'vitest';
import { wifiActions, wifiSlice } from './wifiSlice';

it.each([
  ['keeps the password of a network that is named again', 'Home', 'warm-welcome'],
  ['offers no network with the password of another one', 'Garden', ''],
])('%s', (_, ssid, password) => {
  const remembered = wifiSlice.reducer(
    undefined,
    wifiActions.setWifiCredentials({ ssid: 'Home', password: 'warm-welcome' }),
  );
  expect(wifiSlice.reducer(remembered, wifiActions.setWifiSsid(ssid))).toEqual({ ssid, password });
});
