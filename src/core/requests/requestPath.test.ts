import { expect, it } from 'vitest';
import { encodeForPath } from './requestPath';

it.each([
  ['@tovra.lighting.cw-ww.e27', '@tovra.lighting.cw-ww.e27'],
  ['@tovra/lighting/e27', '@tovra/lighting/e27'],
  ['e27?admin=1#x', 'e27%3Fadmin%3D1%23x'],
  ['%2e%2e/users', '%252e%252e/users'],
])('%s becomes %s', (reported, path) => {
  expect(encodeForPath(reported)).toBe(path);
});

it.each(['..', '../../../users', 'a/../../b'])('refuses %s', (reported) => {
  expect(() => encodeForPath(reported)).toThrow();
});
