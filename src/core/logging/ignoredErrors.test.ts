import { expect, it } from 'vitest';
import { isIgnoreRequire } from './ignoredErrors';

it.each([
  ['Error: CANNOT DETECT SSID', true],
  ['Device not connected or connecting', true],
  ['n is not a function', true],
  ['N is not a function', false],
])('keeps "%s" out of the crash reports: %s', (message, ignored) => {
  expect(isIgnoreRequire(new Error(message))).toBe(ignored);
});
