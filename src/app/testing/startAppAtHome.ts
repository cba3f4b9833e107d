import type { SimulatedHome } from '../../../simulated-home/testing/startSimulatedHome';
import { quickSearches } from './phonesAtHome';
import { startTestApp, type TestAppOptions } from './startTestApp';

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
