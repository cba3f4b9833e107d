import { expect, vi } from 'vitest';
import type { GroupState } from '#/communication/cloud/api/cloudService';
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
  const { deviceOperations } = await import('#/control/deviceOperations');
  const { writeToGroup } = await import('#/control/groups/writeToGroup');
  const { checkRoutines } = await import('#/control/routines/checkRoutines');

  /**
   * Returns the route on which the app reaches a device: "local" or "cloud". If the app doesn't reach it, returns the
   * status instead, such as "offline".
   */
  function routeTo({ deviceId }: SimulatedDevice): string | undefined {
    const { type, status } = app.connectionOf(deviceId) ?? {};
    return status === 'connected' ? type : status;
  }

  const untilRoute = (device: SimulatedDevice, route: 'local' | 'cloud' | 'offline') =>
    vi.waitFor(() => expect(routeTo(device), device.name).toBe(route));

  return {
    ...app,
    routeTo,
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
    /** Compares the lamps' routines with the shared list now. The app also does this some seconds after its start. */
    checkRoutines(): void {
      const { accountToken } = app.store.getState().account;
      void checkRoutines(
        (commands) => app.cloudService.sendBatchCommand(accountToken, commands),
        new AbortController().signal,
      );
    },
    /** Changes a value as the device's controls do, without waiting for the answer. */
    setValue({ deviceId }: SimulatedDevice, key: string, value: unknown): void {
      void deviceOperations.setValue(deviceId, key, value);
    },
    /** Changes a value of all devices in a group, as the group's controls do. */
    setGroupValue(groupName: string, messageKey: string, value: unknown): void {
      const { account, deviceGroups } = app.store.getState();
      const group = deviceGroups.list.find(({ name }) => name === groupName)!;
      const routes = {
        ...deviceOperations,
        setDeviceGroupState: (states: GroupState[]) =>
          app.cloudService.setDeviceGroupState(account.accountToken, states),
        publishState: () => {},
      };
      writeToGroup({ targets: group.devices, messageKey, value, routes });
    },
  };
}

export type AppAtHome = Awaited<ReturnType<typeof startAppAtHome>>;
