import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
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

let store: ReturnType<typeof createStore>;
const createStore = () => createTestStore([appSlice]);
let readLastChoice: MockInstance<typeof appAsyncStorage.getItem>;

beforeEach(() => {
  store = createStore();
  readLastChoice = vi.spyOn(appAsyncStorage, 'getItem');
  readLastChoice.mockResolvedValue(null); // the user has chosen no theme yet
  vi.spyOn(appAsyncStorage, 'setItem').mockResolvedValue();
});
afterEach(() => vi.restoreAllMocks());

test('the app is only drawn when it has read the last chosen theme', async () => {
  let finishReading = (_themeId: string) => {};
  readLastChoice.mockReturnValue(new Promise((resolve) => (finishReading = resolve)));
  const app = drawApp();
  await vi.waitFor(() => expect(readLastChoice).toHaveBeenCalled());

  finishReading(SPOOKY);

  await expectTheme(SPOOKY);
  expect(app.isDark()).toBe(true);
  expect(app.drawnThemes).toEqual([SPOOKY]);
});

test('a new choice isn’t replaced by an older one that is still being read', async () => {
  const phone = mockPhoneInLightMode();
  const app = drawApp();
  await expectTheme(LIGHT);

  let finishReading = (_themeId: string) => {};
  readLastChoice.mockClear().mockReturnValue(new Promise((resolve) => (finishReading = resolve)));
  phone.turnOnDarkMode(); // matters only if no theme is chosen, so the app reads the last choice again
  await vi.waitFor(() => expect(readLastChoice).toHaveBeenCalled());

  await app.chooseTheme(WINTER);
  finishReading(SPOOKY);
  await new Promise((resolve) => setTimeout(resolve, 100)); // long enough to draw the older choice

  await expectTheme(WINTER);
});

test('a chosen theme is stored', async () => {
  const app = drawApp();
  await expectTheme(LIGHT);

  await app.chooseTheme(WINTER);

  expect(appAsyncStorage.setItem).toHaveBeenCalledWith('tovra-theme-mode', WINTER);
});

test('the default theme works even if the cloud’s list of themes lacks it', async () => {
  const { config } = store.getState().app;
  const onlySpring = themes.filter(({ id }) => id === SPRING);
  store.dispatch(appActions.setConfig({ ...config, themes: onlySpring }));

  drawApp();

  await expectTheme(LIGHT);
});

test('the app is drawn in each theme that the user chooses', async () => {
  const app = drawApp();
  await expectTheme(LIGHT);

  // The second time, the styles of a theme come from a cache.
  for (const id of [VANTERI, EURO_2024, VANTERI, EURO_2024]) {
    await app.chooseTheme(id);
    await expectTheme(id);
  }
});

/** Draws the app. Returns functions to choose a theme, as the app's settings do, and to see what has been drawn. */
function drawApp() {
  const drawnThemes: string[] = [];
  let manager: ThemeManager;
  const onDraw = (themeId: string, newManager: ThemeManager) => {
    if (!drawnThemes.includes(themeId)) drawnThemes.push(themeId);
    manager = newManager;
  };
  drawPage(
    <Provider store={store}>
      <ThemeProvider>
        <ThemedText onDraw={onDraw} />
      </ThemeProvider>
    </Provider>,
  );
  return {
    drawnThemes,
    isDark: () => manager.isDark,
    chooseTheme: (themeId: string) => manager.onChangeTheme(themeId),
  };
}

/** Shows the id and the text colour of the current theme. */
function ThemedText({ onDraw }: { onDraw(themeId: string, manager: ThemeManager): void }) {
  const manager = useThemeManager();
  const [, colors, theme] = useTheme(defaultStyleSheetFactory);
  onDraw(theme.id, manager);
  return (
    <Text>
      {theme.id} {colors.text}
    </Text>
  );
}

async function expectTheme(themeId: string) {
  const { colors } = themes.find(({ id }) => id === themeId)!;
  await expect.poll(() => document.body.textContent).toBe(`${themeId} ${colors.text}`);
}

function mockPhoneInLightMode() {
  const darkMode = Object.assign(new EventTarget(), { matches: false });
  vi.spyOn(window, 'matchMedia').mockReturnValue(darkMode as MediaQueryList);
  return {
    turnOnDarkMode() {
      darkMode.matches = true;
      darkMode.dispatchEvent(new Event('change'));
    },
  };
}
