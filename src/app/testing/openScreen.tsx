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
import { addSampleRecords, type Subject } from './sampleHome';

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

/** A screen that shows or edits something which another phone can remove. */
interface ScreenWithSubject {
  name: RouteName;
  subject: Subject;
  /** The screen that the user sees after the removal. */
  screenAfterRemoval: RouteName;
}

export const screensWithSubject: ScreenWithSubject[] = everyScreen.flatMap((name) => {
  const path = getPathTo(name);
  const index = path.findIndex((screen) => openingOf(screen).subject);
  const { subject, staysOpen } = openingOf(path[index] ?? name);
  const screenBelow = path[index - 1] ?? RoomRoute.DEVICES;
  return subject ? { name, subject, screenAfterRemoval: staysOpen ? name : screenBelow } : [];
});

export const screensWithoutSubject = everyScreen.filter(
  (name) => !screensWithSubject.some((screen) => screen.name === name),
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
export const openScreens = (): string[] => {
  return navigationRef.isReady() ? namesIn(navigationRef.getRootState() as Routes) : [];
};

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
  await expect.poll(openScreens).not.toEqual([]);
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
    await expect.poll(() => openScreens().at(-1)).not.toBe(tab);
  }
  if (!openScreens().includes(name)) navigate(name, params as never);
  await expect.poll(openScreens).toContain(name);
  redraw();
}
