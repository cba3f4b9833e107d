import { describe, expect, it } from 'vitest';
import { encodeForPath } from './requestPath';

// A device reports its own ids, so an id could be an attempt to reach another address in the cloud.
describe('an id in the path of a request', () => {
  it.each([
    ['can contain "@", "." and "/"', { id: '@tovra/ww.e27', encoded: '@tovra/ww.e27' }],
    ['can’t add a query', { id: 'e27?admin=1#x', encoded: 'e27%3Fadmin%3D1%23x' }],
    [
      'can’t lead to another folder through encoded dots',
      { id: '%2e%2e/users', encoded: '%252e%252e/users' },
    ],
  ])('%s', (_, { id, encoded }) => {
    expect(encodeForPath(id)).toBe(encoded);
  });

  it.each(['.', '..', 'a/../../auth/profile'])('can’t lead to another folder: %s is refused', (id) => {
    expect(() => encodeForPath(id)).toThrow('not allowed');
  });
});
