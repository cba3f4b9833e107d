import { expect, vi } from 'vitest';
import { clientSlice } from '#/communication/clientSlice';
import { openTestControls } from '#/control/testing/openTestControls';
import { accountActions } from '#/core/account/accountSlice';
import { introSlice } from '#/core/account/introSlice';
import { navigate, navigationRef, type RouteName } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { networkSlice } from '#/core/networkSlice';
import { cloudQueries } from '#/core/requests/cloudQueries';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { homeSlice } from '#/devices/homeSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { i18n } from '#/i18n/i18n';
import type { Locale } from '#/i18n/tables';
import { redraw } from '#/platform/testing/drawPage';
import { historySlice } from '#/screens/appliances/vacuum/history/historySlice';
import { MenuProvider } from '#/screens/home/menu/MenuProvider';
import { schedulePages } from '#/screens/schedules/schedulePages';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import type { LazyScreen } from '#/ui/navigation/lazyScreen';
import { ScrollProvider } from '#/ui/scroll/ScrollProvider';
import { SheetHost } from '#/ui/sheets/SheetHost';
import { serverTable } from '../../../scripts/serverTexts';
import { homeScreens } from '../navigation/homeScreens';
import { Navigation } from '../navigation/Navigation';
import { filterScreens, modalScreens, settingsScreens, tabScreens } from '../navigation/screens';
import { openingOf } from './openings';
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

/** A stack shows all its screens on top of each other. A navigator with tabs only shows one. */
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

/**
 * Renders the whole app in a home that has one record of each kind, and opens one of its screens. Fails if the app logs an
 * error by then. Returns the home, with the spy on later errors.
 */
export async function openScreen(name: RouteName) {
  const logError = vi.spyOn(console, 'error').mockClear();
  // Some texts aren't built into the app, but come from the translation server.
  const language = i18n.language as Locale;
  i18n.addResourceBundle(language, 'common', serverTable(language), true, true);
  const home = openTestControls(more);
  const { user = 'confirmed', lacksHeading } = openingOf(name);
  const { accountToken, isConfirmedEmail } = accounts[user];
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
  const isOpenFromStart = getOpenScreens().includes(name); // such screens don't move the focus to their heading
  await goTo(name);
  if (!lacksHeading && !isOpenFromStart) await untilHeadingFocused();
  expect(logError.mock.calls, `errors while ${name} opened`).toEqual([]);
  return { ...home, logError };
}

/** Waits until the heading of the front screen has the focus. The heading of the previous screen may still have it. */
export const untilHeadingFocused = () =>
  expect
    .poll(() => document.activeElement?.matches('h1:not([aria-hidden=true] *, [inert] *)'), {
      message: 'The heading has the focus',
    })
    .toBe(true);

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
  redraw(); // adds all listeners, so that the screen is ready for input
}
