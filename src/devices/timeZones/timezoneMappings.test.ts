import { afterEach, expect, it, vi } from 'vitest';
import { getTimeZone } from '#/platform/timeZone';
import { timezoneMappings } from './timezoneMappings';

// The list has the rule of each time zone, in POSIX format.

afterEach(() => vi.unstubAllEnvs());

it('every time zone that a phone can have is in the list', () => {
  const missing = Intl.supportedValuesOf('timeZone').filter((timeZone) => {
    vi.stubEnv('TZ', timeZone);
    return !Object.hasOwn(timezoneMappings, getTimeZone()); // returns the current names of renamed zones
  });

  expect(missing).toEqual([]);
});
