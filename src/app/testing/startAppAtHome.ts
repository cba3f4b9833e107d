import { expect, vi } from 'vitest';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestHome } from '../../../simulated-home/testing/startTestHome';
import { startTestApp, type TestAppOptions } from './startTestApp';

/** Shorter pauses between the app's searches for devices, so that a test doesn't wait for them. */
const quickSearches = { returnCheck: 1000, call: 300, callAfterReturn: 300 };

/**
 * Starts an app in a home. It is logged in to the demo account, and connects to its devices. If `folder` contains the
 * data of an earlier run, that run is continued.
 */
export async function startAppAtHome(
  home: TestHome,
  { times, ...options }: Pick<TestAppOptions, 'folder' | 'times' | 'trusted'> = {},
) {
  const app = await startTestApp({
    cloudUrl: home.cloud.url,
    homeUrl: home.controlUrl,
    times: { ...quickSearches, ...times },
    ...options,
  });
  if (!app.store.getState().account.accountToken) await app.logIn(home.cloud.demoAccount);
  app.connectDevices();

  /**
   * Returns the route on which the app reaches a device: "local" or "cloud". If the app doesn't reach it, returns the
   * status instead, such as "offline".
   */
  function routeTo({ deviceId }: SimulatedDevice): string | undefined {
    const { type, status } = app.connectionOf(deviceId) ?? {};
    return status === 'connected' ? type : status;
  }

  return {
    ...app,
    routeTo,
    untilRoute: (device: SimulatedDevice, route: 'local' | 'cloud' | 'offline') =>
      vi.waitFor(() => expect(routeTo(device), device.name).toBe(route)),
    /** Sends a change to a device, on its current route. */
    send: ({ deviceId }: SimulatedDevice, change: object) =>
      app.connectionOf(deviceId)!.client!.send({ type: 'request', ...change }),
  };
}

export type AppAtHome = Awaited<ReturnType<typeof startAppAtHome>>;
