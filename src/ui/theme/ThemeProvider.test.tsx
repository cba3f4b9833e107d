import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { appActions, appSlice } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { themes } from '#/core/themes/themes';
import { drawPage } from '#/platform/testing/drawPage';
import { defaultStyleSheetFactory, useTheme } from './createThemedStyles';
import { ThemeProvider } from './ThemeProvider';
import { type ThemeManager, useThemeManager } from './themeManager';

// The ids of themes.
const LIGHT = '1'; // the default theme in light mode
const WINTER = '3';
const VANTERI = '4';
const SPRING = '5';
const SPOOKY = '7';
const EURO_2024 = '8';

/** The ids of all themes in which the app has been drawn during the test. */
const drawnThemes = new Set<string>();
/** Changes the theme, as the app's settings do. */
let manager: ThemeManager;

/** Shows the id and the text colour of the current theme. */
function App() {
  manager = useThemeManager();
  const [, colors, theme] = useTheme(defaultStyleSheetFactory);
  drawnThemes.add(theme.id);
  return (
    <Text>
      {theme.id} {colors.text}
    </Text>
  );
}

let store: ReturnType<typeof createStore>;
const createStore = () => createTestStore([appSlice]);

beforeEach(() => {
  store = createStore();
  drawnThemes.clear();
  vi.spyOn(appAsyncStorage, 'getItem').mockResolvedValue(null);
  vi.spyOn(appAsyncStorage, 'setItem').mockResolvedValue();
});

test('the app is only drawn when the phone has read which theme was chosen last', async () => {
  const finishReading = delayReadingLastChoice();
  drawApp();
  await vi.waitFor(() => expect(appAsyncStorage.getItem).toHaveBeenCalled());

  finishReading(SPOOKY);

  await expectTheme(SPOOKY);
  expect(manager.isDark).toBe(true);
  expect([...drawnThemes]).toEqual([SPOOKY]);
});

test('a theme that the user chooses isn’t replaced by an older choice that is still being read', async () => {
  const darkMode = startWithDarkModeOff();
  drawApp();
  await expectTheme(LIGHT);
  const finishReading = delayReadingLastChoice();
  darkMode.turnOn(); // changes the theme only if the user has chosen none, so the app reads the last choice again
  await vi.waitFor(() => expect(appAsyncStorage.getItem).toHaveBeenCalledTimes(2)); // at the start, and now

  await manager.onChangeTheme(WINTER);
  finishReading(SPOOKY); // the older choice
  await new Promise((resolve) => setTimeout(resolve, 100)); // long enough to draw the older choice

  await expectTheme(WINTER);
  expect(appAsyncStorage.setItem).toHaveBeenCalledWith('tovra-theme-mode', WINTER);
});

test('the default theme works even if it is missing from the cloud’s list of themes', async () => {
  const { config } = store.getState().app;
  const onlySpring = themes.filter(({ id }) => id === SPRING);
  store.dispatch(appActions.setConfig({ ...config, themes: onlySpring }));

  drawApp();

  await expectTheme(LIGHT);
});

test('the app is drawn in each theme that the user chooses', async () => {
  drawApp();
  await expectTheme(LIGHT);

  // The second time, the styles of a theme come from a cache.
  for (const id of [VANTERI, EURO_2024, VANTERI, EURO_2024]) {
    await manager.onChangeTheme(id);
    await expectTheme(id);
  }
});

const drawApp = () =>
  drawPage(
    <Provider store={store}>
      <ThemeProvider>
        <App />
      </ThemeProvider>
    </Provider>,
  );

async function expectTheme(themeId: string) {
  const { colors } = themes.find(({ id }) => id === themeId)!;
  await expect.poll(() => document.body.textContent).toBe(`${themeId} ${colors.text}`);
}

/** Delays the answer of the storage until the test calls the returned function with it. */
function delayReadingLastChoice() {
  let finish: (themeId: string | null) => void = () => {};
  const answer = new Promise<string | null>((resolve) => {
    finish = resolve;
  });
  vi.mocked(appAsyncStorage.getItem).mockReturnValue(answer);
  return finish;
}

/** Replaces the phone's setting for dark mode. */
function startWithDarkModeOff() {
  const darkModeQuery = Object.assign(new EventTarget(), { matches: false }) as MediaQueryList;
  const matchMedia = vi.spyOn(window, 'matchMedia').mockReturnValue(darkModeQuery);
  onTestFinished(() => matchMedia.mockRestore());
  return {
    turnOn: () => Object.assign(darkModeQuery, { matches: true }).dispatchEvent(new Event('change')),
  };
}
