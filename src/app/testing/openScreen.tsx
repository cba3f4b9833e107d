import type { Reducer } from '@reduxjs/toolkit';
import { expect, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen } from '#/control/testing/showScreens';
import { accountActions } from '#/core/account/accountSlice';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { cloudQueries } from '#/core/requests/cloudQueries';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { i18n } from '#/i18n/i18n';
import type { Locale } from '#/i18n/tables';
import { redraw } from '#/platform/testing/drawPage';
import { MenuProvider } from '#/screens/home/menu/MenuProvider';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { lazyScreens } from '#/ui/navigation/lazyScreen';
import { ScrollProvider } from '#/ui/scroll/ScrollProvider';
import { SheetHost } from '#/ui/sheets/SheetHost';
import { serverTable } from '../../../scripts/serverTexts';
import { Navigation } from '../navigation/Navigation';
import { reducers } from '../slices';
import { openingOf } from './openings';
import { addSampleRecords } from './sampleHome';

const slices = Object.entries(reducers).map(([name, reducer]) => ({ name, reducer: reducer as Reducer }));
const queries = { ...cloudQueries, name: cloudQueries.reducerPath }; // with their middleware

const accounts = {
  nobody: { accountToken: '', user: { isConfirmedEmail: false } },
  unconfirmed: { accountToken: 'token', user: { isConfirmedEmail: false } },
  confirmed: { accountToken: 'token', user: { isConfirmedEmail: true } },
};

/**
 * Renders the whole app in a home that has one record of each kind, and opens one of its screens. Resolves once the screen's
 * heading has the focus. Returns the home, with a spy on all errors that the app logs.
 */
export async function openScreen(name: RouteName) {
  const logError = vi.spyOn(console, 'error').mockClear();
  // Some texts aren't built into the app, but come from the translation server.
  const language = i18n.language as Locale;
  i18n.addResourceBundle(language, 'common', serverTable(language), true, true);
  const home = openTestControls([...slices, queries]);
  const { user = 'confirmed', lacksHeading } = openingOf(name);
  home.store.dispatch(accountActions.setAccount({ ...accounts[user], terms: true, isLoading: false }));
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
  // Screens are empty until their code has loaded. Loading one can add others to the list.
  for (const screen of lazyScreens) await screen.load();
  await expect.poll(getOpenScreen).toBeDefined();
  const isOpenFromStart = getOpenScreen() === name; // such screens don't move the focus to their heading
  await goTo(name);
  if (!lacksHeading && !isOpenFromStart) await untilHeadingFocused();
  return { ...home, logError };
}

async function goTo(name: RouteName): Promise<void> {
  const { from, params } = openingOf(name);
  if (from) await goTo(from);
  const previous = getOpenScreen();
  // Some screens are already open: the first one of the app, and the first one of each tab.
  if (previous !== name) {
    navigate(name, params as never);
    await expect.poll(getOpenScreen, { message: `${name} opens` }).not.toBe(previous);
  }
  redraw(); // adds all listeners, so that the screen is ready for input
}

/** Waits until the heading of the front screen has the focus. The heading of the previous screen may still have it. */
export const untilHeadingFocused = () =>
  expect
    .poll(() => document.activeElement?.matches('h1:not([aria-hidden=true] *, [inert] *)'), {
      message: 'The heading has the focus',
    })
    .toBe(true);
