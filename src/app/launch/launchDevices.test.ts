import { describe, expect, it, vi } from 'vitest';
import { launchApp } from './testing/launchApp';

describe.each(['works', 'is down'] as const)('after its start, while the cloud %s, the app', (cloud) => {
  it('searches for devices at home, and refreshes its cloud connections in the meantime', async () => {
    const app = launchApp({ cloud });

    expect(await app.watch({ from: 0, to: 8 })).toEqual([
      '0 s: refresh cloud connections', // because only the cloud can report that a device is offline
      '0 s: search for 2 s',
      '2 s: search for 2 s',
      '4 s: search for 2 s',
    ]);
  });

  it('connects and registers all devices 2 s after the search', async () => {
    const app = launchApp({ cloud });

    expect(await app.watch({ from: 8, to: 10 })).toEqual([
      '8 s: refresh cloud connections',
      '8 s: load product configurations',
      '8 s: read device addresses',
      '8 s: register new devices',
    ]);
  });

  it('searches once more, then refreshes its cloud connections every 7 s', async () => {
    const app = launchApp({ cloud });

    expect(await app.watch({ from: 10, to: 25 })).toEqual([
      '10 s: search for 3 s',
      '17 s: refresh cloud connections',
      '24 s: refresh cloud connections',
    ]);
  });
});

it('the app connects all devices at once, without a search, if the phone uses mobile data', async () => {
  const app = launchApp({ network: 'mobile data' });

  expect(await app.watch({ from: 0, to: 1 })).toEqual([
    '0 s: refresh cloud connections',
    '0 s: load product configurations',
    '0 s: read device addresses',
    '0 s: register new devices',
  ]);
});

it.each([
  ['at once', 0],
  ['during the search', 5],
  ['after the search', 9],
  ['when all devices are connected', 30],
])('the app stops searching and connecting if the user logs out %s', async (_, seconds) => {
  const app = launchApp();

  await app.logOut({ after: seconds });

  expect(await app.watch({ from: seconds, to: 100 })).toEqual([]);
  expect(vi.getTimerCount()).toBe(0); // so nothing can happen later, either
});
