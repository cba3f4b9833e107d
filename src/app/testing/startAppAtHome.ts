import { expect, vi } from 'vitest';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { SimulatedHome } from '../../../simulated-home/testing/startSimulatedHome';
import { startTestApp, type TestAppOptions } from './startTestApp';

/** Shorter pauses between the app's searches for devices, so that a test doesn't wait for them. */
const quickSearches = { returnCheck: 1000, call: 300, callAfterReturn: 300 };

/**
 * Starts an app in a home. It is logged in to the demo account, and connects to its devices. If `folder` contains the
 * data of an earlier run, that run is continued.
 */
export async function startAppAtHome(
  home: SimulatedHome,
  { times, ...options }: Pick<TestAppOptions, 'folder' | 'times' | 'trusted'> = {},
) {
  const app = await startTestApp({
    cloudUrl: home.cloud.url,
    homeUrl: home.controlUrl,
    times: { ...quickSearches, ...times },
    ...options,
  });
  if (!app.store.getState().account.accountToken) await app.logIn(home.cloud.demoAccount);
  const managers = app.connectDevices();
  const { deviceOperations } = await import('#/control/deviceOperations');

  /** Waits until the app reaches a device at home ("local") or only through the cloud, or until it is "offline". */
  const untilRoute = ({ deviceId, name }: SimulatedDevice, route: 'local' | 'cloud' | 'offline') =>
    vi.waitFor(() => {
      const { type, status } = app.connectionOf(deviceId) ?? {};
      expect(status === 'connected' ? type : status, name).toBe(route);
    });

  return {
    ...app,
    managers,
    /** What the controls of devices call. */
    deviceOperations,
    untilRoute,
    /** Ends a device's links at home, and waits until the app uses the cloud instead. */
    async cutOffAtHome(device: SimulatedDevice): Promise<void> {
      await device.atHome.unplug();
      deviceOperations.fetchState(device.deviceId); // the app only notices this when it sends something
      await untilRoute(device, 'cloud');
    },
    /** Sends a change to a device, on its current route. */
    send: ({ deviceId }: SimulatedDevice, change: object) =>
      app.connectionOf(deviceId)!.client!.send({ type: 'request', ...change }),
  };
}

export type AppAtHome = Awaited<ReturnType<typeof startAppAtHome>>;
