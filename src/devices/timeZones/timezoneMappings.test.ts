import { afterEach, expect, it, vi } from 'vitest';
import { getTimeZone } from '#/platform/timeZone';
import { timezoneMappings } from './timezoneMappings';

// The list has the rule of each time zone, in POSIX format.

afterEach(() => vi.unstubAllEnvs());

it('every time zone that a phone can have is in the list', () => {
  const possible = Intl.supportedValuesOf('timeZone').map((timeZone) => {
    vi.stubEnv('TZ', timeZone);
    return getTimeZone(); // the current name if the zone was renamed
  });

  expect(possible.filter((timeZone) => !Object.hasOwn(timezoneMappings, timeZone))).toEqual([]);
});
