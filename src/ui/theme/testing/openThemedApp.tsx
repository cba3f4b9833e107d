import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { expect, onTestFinished, vi } from 'vitest';
import { appActions, appSlice } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { untilIdle } from '#/core/testing/untilIdle';
import { themes } from '#/core/themes/themes';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { defaultStyleSheetFactory, useTheme } from '../createThemedStyles';
import { ThemeProvider } from '../ThemeProvider';
import { type ThemeManager, useThemeManager } from '../themeManager';

/** The ids by which the app stores the user's choice. */
const themeIds = {
  light: '1',
  dark: '2',
  winter: '3',
  vanteri: '4',
  spring: '5',
  spooky: '7',
  'Euro 2024': '8',
} as const;
type ThemeName = keyof typeof themeIds;

interface Options {
  /** The theme that the user chose when the app was last open. */
  lastChoice?: ThemeName;
  /** The themes that the cloud offers. By default, these are the built-in ones. */
  themesInCloud?: readonly ThemeName[];
  /** With a slow storage, the app waits until the test calls `storageAnswers`. */
  storage?: 'fast' | 'slow';
}

/** Opens an app that shows only the name of the current theme, on a phone in light mode. */
export async function openThemedApp({ lastChoice, themesInCloud, storage = 'fast' }: Options = {}) {
  const phone = createPhone();
  if (storage === 'slow') phone.slowDownStorage();
  if (lastChoice) phone.stored['tovra-theme-mode'] = themeIds[lastChoice];
  const store = createTestStore([appSlice]);
  if (themesInCloud) {
    const offeredIds: string[] = themesInCloud.map((name) => themeIds[name]);
    const offered = themes.filter(({ id }) => offeredIds.includes(id));
    store.dispatch(appActions.setConfig({ ...store.getState().app.config, themes: offered }));
  }

  const shownThemes: ThemeName[] = [];
  let manager: ThemeManager;
  const onDraw = (theme: ThemeName, newManager: ThemeManager) => {
    if (shownThemes.at(-1) !== theme) shownThemes.push(theme);
    manager = newManager;
  };
  await phone.untilStorageIsRead(() =>
    drawPage(
      <Provider store={store}>
        <ThemeProvider>
          <ThemedText onDraw={onDraw} />
        </ThemeProvider>
      </Provider>,
    ),
  );

  return {
    /** All themes that the user has seen so far. */
    shownThemes,
    getTheme: () => document.body.textContent,
    isDark: () => manager.isDark,

    async chooseTheme(name: ThemeName) {
      await manager.onChangeTheme(themeIds[name]);
      redraw();
    },
    /** Returns the choice that the phone has stored. Throws if it has stored anything else. */
    getStoredTheme() {
      const { 'tovra-theme-mode': id, ...others } = phone.stored;
      expect(others).toEqual({});
      return nameOf(id);
    },

    turnPhoneDark: () => phone.untilStorageIsRead(phone.turnOnDarkMode),
    /** From now on, the app waits for the storage until the test calls `storageAnswers`. */
    slowDownStorage: phone.slowDownStorage,
    /** The storage returns what it contained when the app asked. */
    async storageAnswers() {
      phone.answer();
      await untilIdle();
      redraw();
    },
  };
}

/** Shows the name of the current theme. */
function ThemedText({ onDraw }: { onDraw(theme: ThemeName, manager: ThemeManager): void }) {
  const manager = useThemeManager();
  const [, colors, { id }] = useTheme(defaultStyleSheetFactory);
  expect(colors.text).toBe(themes.find((theme) => theme.id === id)?.colors.text);
  const theme = nameOf(id);
  onDraw(theme, manager);
  return <Text>{theme}</Text>;
}

function nameOf(themeId: string | undefined): ThemeName {
  const name = Object.keys(themeIds).find((one) => themeIds[one as ThemeName] === themeId);
  if (!name) throw new Error(`The test has no name for the theme ${themeId}`);
  return name as ThemeName;
}

function createPhone() {
  const stored: Record<string, string> = {};
  let isSlow = false;
  /** Answers the app's last request to a slow storage. */
  let answer: (() => void) | undefined;
  const getItem = vi.spyOn(appAsyncStorage, 'getItem').mockImplementation(async (key) => {
    const value = stored[key] ?? null;
    if (isSlow)
      await new Promise<void>((resolve) => {
        answer = resolve;
      });
    return value;
  });
  const setItem = vi.spyOn(appAsyncStorage, 'setItem').mockImplementation(async (key, value) => {
    stored[key] = value;
  });

  const darkMode = Object.assign(new EventTarget(), { matches: false });
  const matchMedia = vi.spyOn(window, 'matchMedia').mockReturnValue(darkMode as MediaQueryList);
  onTestFinished(() => {
    for (const spy of [getItem, setItem, matchMedia]) spy.mockRestore();
  });

  return {
    stored,
    slowDownStorage() {
      isSlow = true;
    },
    answer() {
      if (!answer) throw new Error('The app has not read the storage since it is slow');
      answer();
      answer = undefined;
    },
    /** Waits until an event has made the app read the storage, and until it has shown the result. */
    async untilStorageIsRead(causeEvent: () => void) {
      getItem.mockClear();
      causeEvent();
      await vi.waitFor(() => expect(getItem).toHaveBeenCalled());
      await untilIdle();
      redraw();
    },
    turnOnDarkMode() {
      darkMode.matches = true;
      darkMode.dispatchEvent(new Event('change'));
    },
  };
}
