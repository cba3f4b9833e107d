import { expect, it } from 'vitest';
import { isIgnoreRequire } from './ignoredErrors';

it.each([
  ['a device is out of reach', 'Device not connected or connecting'],
  ['the phone doesn’t reveal its Wi-Fi', 'Error: CANNOT DETECT SSID'],
  ['a library, in which a function is called "n", has failed', 'n is not a function'],
])('no crash is reported if %s', (_, message) => {
  expect(isIgnoreRequire(new Error(message))).toBe(true);
});

it('a similar error in the app’s own code is reported', () => {
  expect(isIgnoreRequire(new Error('N is not a function'))).toBe(false);
});
