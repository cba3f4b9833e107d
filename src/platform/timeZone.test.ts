import { afterEach, expect, it, vi } from 'vitest';
import { getTimeZone } from './timeZone';

afterEach(() => vi.unstubAllEnvs());

it('reports the current name of a time zone that was renamed', () => {
  vi.stubEnv('TZ', 'Asia/Calcutta');

  expect(getTimeZone()).toBe('Asia/Kolkata');
});

it('reports other time zones as they are', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');

  expect(getTimeZone()).toBe('Europe/Berlin');
});
