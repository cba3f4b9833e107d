import { afterEach, expect, it, vi } from 'vitest';
import { getTimeZone } from './timeZone';

afterEach(() => vi.unstubAllEnvs());

it('a time zone that was renamed has its current name', () => {
  vi.stubEnv('TZ', 'Asia/Calcutta');

  expect(getTimeZone()).toBe('Asia/Kolkata');
});

it('other time zones keep the name that the phone uses', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');

  expect(getTimeZone()).toBe('Europe/Berlin');
});
