/*
 * Checks which themes a user sees, and in which order, as the stored choice, the phone's dark mode
 * and new choices compete. `openApp` draws the real provider around `ThemedText`, which records
 * what it renders in a plain object that the tests read. Storage and `matchMedia` are replaced
 * before each test, so a test can delay or fail a read, or turn the phone dark. Checks that
 * something appears use polling, while checks that nothing more appears first wait with
 * `untilNothingMoreAppears`.
 */
import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { appActions, appSlice } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { themes } from '#/core/themes/themes';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { defaultStyleSheetFactory, useTheme } from './createThemedStyles';
import { ThemeProvider } from './ThemeProvider';
import { type ThemeManager, useThemeManager } from './themeManager';

const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
const STORAGE_KEY = 'tovra-theme-mode';

/** The phone's dark mode. */
const darkMode = Object.assign(new EventTarget(), { matches: false });

interface ThemedApp {
  /** The names of all themes that the user has seen, in order. */
  shownThemes: string[];
  /** What components use to change the theme. Missing until the first theme is shown. */
  manager?: ThemeManager;
}

beforeEach(() => {
  // The object is shared by all tests, so a phone that one test has turned dark would stay dark in
  // the next.
  darkMode.matches = false;
  // Every query gets the same object, so `turnOnDarkMode` reaches the listeners that the app has
  // added to it.
  vi.spyOn(window, 'matchMedia').mockReturnValue(darkMode as MediaQueryList);
  vi.spyOn(appAsyncStorage, 'getItem').mockResolvedValue(null); // The user hasn't chosen a theme yet.
  vi.spyOn(appAsyncStorage, 'setItem').mockResolvedValue();
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => vi.restoreAllMocks();
});

/**
 * Returns before a theme is shown. Tests may take `shownThemes` out of the result, because the
 * array is only ever appended to, but they have to read `manager` from the object when they need
 * it, because each render assigns it again.
 */
function openApp(store = createTestStore([appSlice])): ThemedApp {
  const app: ThemedApp = { shownThemes: [] };
  drawPage(
    <Provider store={store}>
      <ThemeProvider>
        <ThemedText app={app} />
      </ThemeProvider>
    </Provider>,
  );
  return app;
}

function ThemedText({ app }: { app: ThemedApp }) {
  app.manager = useThemeManager();
  const [, colors, { name }] = useTheme(defaultStyleSheetFactory);
  // Only the last name is compared, so a render with the same theme adds nothing, but a return to
  // an earlier theme is recorded again.
  if (app.shownThemes.at(-1) !== name) app.shownThemes.push(name);
  return <Text style={{ color: colors.text }}>{name}</Text>;
}

test('the app shows nothing until it knows which theme the user chose last', async () => {
  const storedTheme = createDeferred<string | null>();
  vi.mocked(appAsyncStorage.getItem).mockReturnValue(storedTheme.promise);
  const app = openApp();
  await untilNothingMoreAppears();
  expect(appAsyncStorage.getItem).toHaveBeenCalledWith(STORAGE_KEY);
  expect(app.shownThemes).toEqual([]);

  storedTheme.resolve(VANTERI);

  // The phone is light here, so a provider that didn't wait for the storage would have put "Tovra
  // Light" in front.
  await expect.poll(() => app.shownThemes).toEqual(['Vanteri']);
  expect(app.manager?.isDark).toBe(true);
});

test('the light theme works even if the cloud’s list of themes lacks it', async () => {
  const store = createTestStore([appSlice]);
  // The list now has a single theme, and not the one that a light phone gets by default. Its
  // colours have to come from the defaults that `colorsById` adds to each list, or `useTheme`
  // would throw.
  store.dispatch(appActions.setConfig({ themes: themes.filter(({ id }) => id === VANTERI) }));
  const { shownThemes } = openApp(store);

  const lightTheme = themes.find(({ id }) => id === TOVRA_LIGHT)!;
  await expect.element(page.getByText('Tovra Light')).toHaveStyle({ color: lightTheme.colors.text });
  expect(shownThemes).toEqual(['Tovra Light']);
});

test('the app opens in its light theme if the phone can’t read what the user chose', async () => {
  // `readChosenSkin` turns the failure into null, which counts as no choice, so the phone's light
  // mode decides.
  vi.mocked(appAsyncStorage.getItem).mockRejectedValue(new Error('The storage is damaged'));
  const { shownThemes } = openApp();

  await expect.poll(() => shownThemes).toEqual(['Tovra Light']);
});

test('a theme that the user has chosen stays when the phone turns dark', async () => {
  vi.mocked(appAsyncStorage.getItem).mockResolvedValue(TOVRA_LIGHT);
  const { shownThemes } = openApp();
  await expect.poll(() => shownThemes).toEqual(['Tovra Light']);

  // The provider reads the storage again after this change, and finds the same theme. If it
  // followed the phone instead, "Tovra Dark" would be added.
  turnOnDarkMode();
  await untilNothingMoreAppears();

  expect(shownThemes).toEqual(['Tovra Light']);
});

describe('for a user who hasn’t chosen a theme yet, the app', () => {
  let app: ThemedApp;
  beforeEach(async () => {
    app = openApp();
    await expect.poll(() => app.shownThemes).toEqual(['Tovra Light']);
  });

  it('turns dark together with the phone', async () => {
    turnOnDarkMode();

    await expect.poll(() => app.shownThemes).toEqual(['Tovra Light', 'Tovra Dark']);
  });

  it('shows each theme that the user chooses', async () => {
    await app.manager!.onChangeTheme(VANTERI);
    await expect.poll(() => app.shownThemes).toEqual(['Tovra Light', 'Vanteri']);

    await app.manager!.onChangeTheme(TOVRA_LIGHT);
    await expect.poll(() => app.shownThemes).toEqual(['Tovra Light', 'Vanteri', 'Tovra Light']);
  });

  it('stores each theme that the user chooses', async () => {
    await app.manager!.onChangeTheme(VANTERI);
    await app.manager!.onChangeTheme(TOVRA_LIGHT);

    expect(vi.mocked(appAsyncStorage.setItem).mock.calls).toEqual([
      [STORAGE_KEY, VANTERI],
      [STORAGE_KEY, TOVRA_LIGHT],
    ]);
  });

  it('keeps a theme that the user chooses while the phone turns dark', async () => {
    const storedTheme = createDeferred<string | null>();
    // The first read has already finished in `beforeEach`, so this affects only the second one,
    // which the dark mode triggers.
    vi.mocked(appAsyncStorage.getItem).mockReturnValue(storedTheme.promise);
    turnOnDarkMode();
    // The app reads the stored theme again, because only users without one follow the phone.
    await expect.poll(() => appAsyncStorage.getItem).toHaveBeenCalledTimes(2);

    // The pending read is request 2, and this choice raises the counter to 3. When the read
    // resolves to null, its number is out of date and it is ignored. Otherwise "Tovra Dark" would
    // replace the user's choice.
    await app.manager!.onChangeTheme(VANTERI);
    storedTheme.resolve(null); // There was none before the user's choice.
    await untilNothingMoreAppears();

    expect(app.shownThemes).toEqual(['Tovra Light', 'Vanteri']);
  });
});

/**
 * Waits until `shownThemes` contains every theme that the app has chosen so far. This is only needed before a check that
 * no further theme was shown.
 */
async function untilNothingMoreAppears() {
  await untilIdle();
  redraw();
}

function turnOnDarkMode() {
  // The value has to change before the event, so that listeners that read it during the event find
  // the new one.
  darkMode.matches = true;
  darkMode.dispatchEvent(new Event('change'));
}
