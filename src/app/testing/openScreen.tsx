import { expect } from 'vitest';
import { clientSlice } from '#/communication/clientSlice';
import { openTestControls } from '#/control/testing/openTestControls';
import { accountActions } from '#/core/account/accountSlice';
import { introSlice } from '#/core/account/introSlice';
import { navigate, navigationRef, type RouteName } from '#/core/navigation/navigation';
import { RoomRoute, Route } from '#/core/navigation/routes';
import { networkSlice } from '#/core/networkSlice';
import { cloudQueries } from '#/core/requests/cloudQueries';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { homeSlice } from '#/devices/homeSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { redraw } from '#/platform/testing/drawPage';
import { historySlice } from '#/screens/appliances/vacuum/history/historySlice';
import { MenuProvider } from '#/screens/home/menu/MenuProvider';
import { schedulePages } from '#/screens/schedules/schedulePages';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import type { LazyScreen } from '#/ui/navigation/lazyScreen';
import { ScrollProvider } from '#/ui/scroll/ScrollProvider';
import { SheetHost } from '#/ui/sheets/SheetHost';
import { homeScreens } from '../navigation/homeScreens';
import { Navigation } from '../navigation/Navigation';
import { filterScreens, modalScreens, settingsScreens, tabScreens } from '../navigation/screens';
import { type Opening, openings } from './openings';
import { addSampleRecords } from './sampleHome';

const more = [
  clientSlice,
  connectionsSlice,
  introSlice,
  networkSlice,
  homeSlice,
  historySlice,
  { ...cloudQueries, name: cloudQueries.reducerPath },
];

/** The names of all screens in `routes.ts`. */
export const everyScreen = (Object.keys(openings) as RouteName[]).filter((name) => openings[name]);

export const openingOf = (name: RouteName): Opening => openings[name] ?? {};

/** Returns the screens that are opened one after the other to reach this one, which is the last. */
function getPathTo(name: RouteName): RouteName[] {
  const { from } = openingOf(name);
  return [...(from ? getPathTo(from) : []), name];
}

/** Screens that show or edit one record, which another phone can remove. */
const recordScreens = everyScreen.flatMap((name) => {
  const path = getPathTo(name);
  const index = path.findIndex((screen) => openingOf(screen).record);
  const { record, staysOpen = false } = openingOf(path[index] ?? name);
  return record ? { name, record, screenBelow: path[index - 1] ?? RoomRoute.DEVICES, staysOpen } : [];
});

/** The screens that close if their record is removed: name, record, and the screen that the user sees then. */
export const closingScreens = recordScreens
  .filter(({ staysOpen }) => !staysOpen)
  .map(({ name, record, screenBelow }) => [name, record, screenBelow] as const);

/** The screens that stay open if their record is removed: name and record. */
export const lastingScreens = recordScreens
  .filter(({ staysOpen }) => staysOpen)
  .map(({ name, record }) => [name, record] as const);

/** The screens that don't belong to a record. */
export const generalScreens = everyScreen.filter(
  (name) => !recordScreens.some((screen) => screen.name === name),
);

const accounts = {
  nobody: { accountToken: '', isConfirmedEmail: false },
  unconfirmed: { accountToken: 'token', isConfirmedEmail: false },
  confirmed: { accountToken: 'token', isConfirmedEmail: true },
};

interface Routes {
  type?: string;
  index?: number;
  routes: { name: string; state?: Routes }[];
}

const namesIn = ({ type, index, routes }: Routes): string[] =>
  (type === 'stack' ? routes : routes.filter((_route, place) => place === (index ?? 0))).flatMap(
    ({ name, state }) => [name, ...(state ? namesIn(state) : [])],
  );

/** Returns the names of the screens that are open on top of each other, the front one last. */
export const getOpenScreens = (): string[] =>
  navigationRef.isReady() ? namesIn(navigationRef.getRootState() as Routes) : [];

export const getFrontScreen = (): string | undefined => getOpenScreens().at(-1);

const pages = Object.fromEntries(schedulePages.map(({ route, screen }) => [route, screen]));
const lazyScreens: Partial<Record<string, LazyScreen>> = {
  ...tabScreens,
  ...pages,
  ...homeScreens,
  ...modalScreens,
  ...filterScreens,
  ...settingsScreens,
};

/** Renders the whole app in a home that has one record of each kind, and opens one of its screens. */
export async function openScreen(name: RouteName) {
  const home = openTestControls(more);
  const { accountToken, isConfirmedEmail } = accounts[openingOf(name).user ?? 'confirmed'];
  home.store.dispatch(
    accountActions.setAccount({ accountToken, user: { isConfirmedEmail }, terms: true, isLoading: false }),
  );
  addSampleRecords(home);
  home.show(
    <AlertProvider>
      <ScrollProvider>
        <MenuProvider>
          <AudioColorProvider>
            <Navigation />
          </AudioColorProvider>
          <SheetHost />
        </MenuProvider>
      </ScrollProvider>
    </AlertProvider>,
  );
  await expect.poll(getOpenScreens).not.toEqual([]);
  await goTo(name);
  return home;
}

async function goTo(name: RouteName): Promise<void> {
  const { from, tab, params } = openingOf(name);
  await lazyScreens[name]?.load();
  if (from) await goTo(from);
  if (tab) {
    navigate(Route.TAB, { screen: tab });
    // The tab's own navigator loads later.
    await expect.poll(getFrontScreen).not.toBe(tab);
  }
  if (!getOpenScreens().includes(name)) navigate(name, params as never);
  await expect.poll(getOpenScreens).toContain(name);
  redraw();
}
