import { describe, expect, it } from 'vitest';
import { encodeForPath } from './requestPath';

/** A device reports its own id, so the id could be an attempt to reach another address in the cloud. */
describe('a device’s id in the path of a request', () => {
  it.each(['@tovra.lighting.cw-ww.e27', '@tovra/lighting/e27'])('stays as it is: %s', (id) => {
    expect(encodeForPath(id)).toBe(id);
  });

  it.each([
    ['adds no query', { id: 'e27?admin=1#x', path: 'e27%3Fadmin%3D1%23x' }],
    ['leads to no other folder, even if it is encoded', { id: '%2e%2e/users', path: '%252e%252e/users' }],
  ])('%s', (_, { id, path }) => {
    expect(encodeForPath(id)).toBe(path);
  });

  it.each(['..', '../../../users', 'a/../../b'])('is refused if it leads to another folder: %s', (id) => {
    expect(() => encodeForPath(id)).toThrow('not allowed');
  });
});
