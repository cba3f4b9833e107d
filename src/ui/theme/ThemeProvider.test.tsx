import { createRoot } from 'react-dom/client';
import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { appActions, appSlice } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { themes } from '#/core/themes/themes';
import { drawPage } from '#/platform/testing/drawPage';
import { createThemedStyles, useTheme } from './createThemedStyles';
import { ThemeProvider } from './ThemeProvider';
import { type ThemeManager, useThemeManager } from './themeManager';

// The ids of themes.
const LIGHT = '1';
const WINTER = '3';
const VANTERI = '4';
const SPRING = '5';
const SPOOKY = '7';
const EURO_2024 = '8';

let store: ReturnType<typeof createStore>;
const createStore = () => createTestStore([appSlice]);

const computeStyles = vi.fn(({ text }: { text: string }) => ({ text: { color: text } }));
const sheet = createThemedStyles(computeStyles);

/** The themes in which the app has been drawn during the test. */
const drawnThemes = new Set<string>();
/** The theme, and a function that changes it. Set when `App`, at the end of this file, is drawn. */
let manager: ThemeManager;

beforeEach(() => {
  store = createStore();
  drawnThemes.clear();
  vi.spyOn(appAsyncStorage, 'getItem').mockResolvedValue(null);
  vi.spyOn(appAsyncStorage, 'setItem').mockResolvedValue();
});

test('the app is only drawn when the phone has read which theme was chosen last', async () => {
  const finishReading = delayReading();
  drawApp();
  await vi.waitFor(() => expect(appAsyncStorage.getItem).toHaveBeenCalled());

  finishReading(SPOOKY);

  await expectTheme(SPOOKY);
  expect(manager.isDark).toBe(true);
  expect([...drawnThemes]).toEqual([SPOOKY]);
});

// The app reads the last choice again when the default theme changes. The user may choose a theme before it has been read.
test('a theme that the user chooses isn’t replaced by an older choice that is still being read', async () => {
  const switchToDarkMode = fakeLightMode();
  drawApp();
  await expectTheme(LIGHT);
  const finishReading = delayReading();
  switchToDarkMode(); // changes the default theme
  await vi.waitFor(() => expect(appAsyncStorage.getItem).toHaveBeenCalledTimes(2));

  await manager.onChangeTheme(WINTER);
  finishReading(SPOOKY);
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

test('styles are computed only once for each theme', async () => {
  drawApp();
  await expectTheme(LIGHT);
  computeStyles.mockClear(); // only counts the styles of the next themes

  for (const id of [VANTERI, EURO_2024, VANTERI, EURO_2024]) {
    await manager.onChangeTheme(id);
    await expectTheme(id);
  }

  expect(computeStyles).toHaveBeenCalledTimes(2);
});

test('a component with an unknown theme fails with an error that names the theme', async () => {
  const logError = vi.spyOn(console, 'error').mockImplementation(() => {});
  const onUncaughtError = vi.fn();

  // React reports uncaught errors to the root that renders the component.
  createRoot(document.createElement('div'), { onUncaughtError }).render(<ComponentWithUnknownTheme />);

  await vi.waitFor(() => expect(onUncaughtError).toHaveBeenCalled());
  expect(onUncaughtError.mock.lastCall![0]).toMatchObject({ message: 'Theme not defined: unknown' });
  logError.mockRestore();
});

/** Shows the id and the text colour of the current theme. */
function App() {
  manager = useThemeManager();
  const [styles, colors, theme] = useTheme(sheet);
  drawnThemes.add(theme.id);
  return (
    <Text style={styles.text}>
      {theme.id} {colors.text}
    </Text>
  );
}

function ComponentWithUnknownTheme() {
  useTheme(sheet, 'unknown');
  return null;
}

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
function delayReading() {
  let finish: (themeId: string | null) => void = () => {};
  const answer = new Promise<string | null>((resolve) => {
    finish = resolve;
  });
  vi.mocked(appAsyncStorage.getItem).mockReturnValue(answer);
  return finish;
}

/** Makes the phone use light mode until the returned function is called. */
function fakeLightMode() {
  const darkMode = Object.assign(new EventTarget(), { matches: false }) as MediaQueryList;
  const matchMedia = vi.spyOn(window, 'matchMedia').mockReturnValue(darkMode);
  onTestFinished(() => matchMedia.mockRestore());
  return () => Object.assign(darkMode, { matches: true }).dispatchEvent(new Event('change'));
}
