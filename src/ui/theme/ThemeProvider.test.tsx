import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { appActions, appSlice } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { themes } from '#/core/themes/themes';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { defaultStyleSheetFactory, useTheme } from './createThemedStyles';
import { ThemeProvider } from './ThemeProvider';
import { type ThemeManager, useThemeManager } from './themeManager';

// The phone stores the id of the theme that the user has chosen. Without a choice, the app follows the phone's dark mode.
const LIGHT = '1';
const DARK = '2';
const WINTER = '3';
const SPOOKY = '7';

/** The phone's dark mode, which is off at first. */
let darkMode: EventTarget & { matches: boolean };
const getItem = vi.spyOn(appAsyncStorage, 'getItem');
const setItem = vi.spyOn(appAsyncStorage, 'setItem');

/** The ids of all themes that the user has seen, in order. */
let shownThemes: string[];
let manager: ThemeManager;

beforeEach(() => {
  getItem.mockReset().mockResolvedValue(null);
  setItem.mockReset().mockResolvedValue();
  darkMode = Object.assign(new EventTarget(), { matches: false });
  const matchMedia = vi.spyOn(window, 'matchMedia').mockReturnValue(darkMode as MediaQueryList);
  shownThemes = [];
  return () => matchMedia.mockRestore();
});

test('the app shows nothing until it knows which theme the user chose last', async () => {
  const choice = createDeferred<string | null>();
  getItem.mockReturnValue(choice.promise);
  openApp();
  await vi.waitFor(() => expect(getItem).toHaveBeenCalledExactlyOnceWith('tovra-theme-mode'));
  await untilIdle();
  expect(shownThemes).toEqual([]);

  choice.resolve(SPOOKY);

  await expect.poll(() => shownThemes).toEqual([SPOOKY]);
  expect(manager.isDark).toBe(true);
});

test('the app turns dark together with the phone if the user hasn’t chosen a theme', async () => {
  openApp();
  await expect.poll(() => shownThemes).toEqual([LIGHT]);

  turnOnDarkMode();

  await expect.poll(() => shownThemes).toEqual([LIGHT, DARK]);
});

test('the light theme works even if the cloud’s list of themes lacks it', async () => {
  const store = createTestStore([appSlice]);
  store.dispatch(appActions.setConfig({ themes: themes.filter(({ id }) => id === WINTER) }));
  openApp(store);

  await expect.element(page.getByText('Lamp')).toHaveStyle({ color: '#201E33' }); // the light theme's colour for texts
  expect(shownThemes).toEqual([LIGHT]);
});

test('the app keeps a theme that the user chooses while the phone turns dark', async () => {
  openApp();
  await expect.poll(() => shownThemes).toEqual([LIGHT]);

  const earlierChoice = createDeferred<string | null>();
  getItem.mockReset().mockReturnValue(earlierChoice.promise);
  turnOnDarkMode();
  await vi.waitFor(() => expect(getItem).toHaveBeenCalled()); // the app looks up whether the user has chosen a theme
  await manager.onChangeTheme(WINTER);
  earlierChoice.resolve(null); // "no theme", which is no longer true
  await untilIdle();
  redraw();

  expect(shownThemes).toEqual([LIGHT, WINTER]);
});

test('a chosen theme is shown and stored', async () => {
  openApp();
  await expect.poll(() => shownThemes).toEqual([LIGHT]);

  await manager.onChangeTheme(WINTER);

  await expect.poll(() => shownThemes).toEqual([LIGHT, WINTER]);
  expect(setItem.mock.calls).toEqual([['tovra-theme-mode', WINTER]]);
});

function openApp(store = createTestStore([appSlice])) {
  drawPage(
    <Provider store={store}>
      <ThemeProvider>
        <ThemedText />
      </ThemeProvider>
    </Provider>,
  );
}

function ThemedText() {
  manager = useThemeManager();
  const [, colors, { id }] = useTheme(defaultStyleSheetFactory);
  if (shownThemes.at(-1) !== id) shownThemes.push(id);
  return <Text style={{ color: colors.text }}>Lamp</Text>;
}

function turnOnDarkMode() {
  darkMode.matches = true;
  darkMode.dispatchEvent(new Event('change'));
}
