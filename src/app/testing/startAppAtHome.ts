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
  { times, folder }: Pick<TestAppOptions, 'folder' | 'times'> = {},
) {
  const app = await startTestApp({
    cloudUrl: home.cloud.url,
    homeUrl: home.controlUrl,
    folder,
    times: { ...quickSearches, ...times },
  });
  if (!app.getState().account.accountToken) await app.logIn(home.cloud.demoAccount);
  return { ...app, managers: app.connectDevices() };
}

export type AppAtHome = Awaited<ReturnType<typeof startAppAtHome>>;
