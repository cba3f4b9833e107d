import { afterEach, expect, it, vi } from 'vitest';
import { openAddress } from './links';
import { getTimeZone } from './timeZone';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['https://shop.example/a?b=1', 'outside https://shop.example/a?b=1'],
  ['mailto:help@example.com', 'outside mailto:help@example.com'],
  ['pmr://link/alexa?code=1', 'here http://phone/link/alexa?code=1'],
  ['pmr:////evil.example/x', 'here http://phone//evil.example/x'],
  ['javascript:alert(1)', 'refused'],
  ['file:///etc/passwd', 'refused'],
  ['data:text/html,x', 'refused'],
  ['no address', 'refused'],
])('opens %s: %s', async (address, outcome) => {
  const opened: string[] = [];
  vi.stubGlobal('window', {
    open: (url: URL) => opened.push(`outside ${url}`),
    location: { origin: 'http://phone', assign: (url: URL) => opened.push(`here ${url}`) },
  });
  await openAddress(address).catch(() => opened.push('refused'));
  expect(opened).toEqual([outcome]);
});

it.each([
  ['Asia/Calcutta', 'Asia/Kolkata'],
  ['Europe/Berlin', 'Europe/Berlin'],
])('reports the time zone %s as %s', (old, today) => {
  vi.stubEnv('TZ', old);
  expect(getTimeZone()).toBe(today);
  vi.unstubAllEnvs();
});
