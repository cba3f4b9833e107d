import { beforeEach, describe, expect, it, vi } from 'vitest';
import { customColors as builtInColors } from './appConfig/customColors';
import {
  appActions,
  appSlice,
  getConfigColors,
  getLastCheckForUpdates,
  getThemeById,
  getThemesFromConfig,
  getWebviewScreens,
} from './appSlice';
import { dispatch, getState } from './store/storeAccess';
import { createTestStore } from './store/testing/createTestStore';
import { themes as builtInThemes } from './themes/themes';

vi.mock('#/platform/storage', () => import('./testing/fakeStorage'));

beforeEach(() => void createTestStore([appSlice]));

// The app downloads a configuration, which can contain new colours, themes and other lists.
describe('if the configuration has no lists', () => {
  const withoutLists = { version: '2' };
  beforeEach(() => void dispatch(appActions.setConfig(withoutLists)));

  it('the app uses its built-in colours', () => {
    expect(getConfigColors(getState())).toBe(builtInColors);
  });

  it('the app uses its built-in themes', () => {
    expect(getThemesFromConfig(getState())).toBe(builtInThemes);
  });

  // A new list each time would make components render again.
  it('the list of web screens is always the same object', () => {
    const screens = getWebviewScreens(getState());
    expect(getWebviewScreens(getState())).toBe(screens);
  });
});

describe('if the configuration has only one theme, a new version of the dark one,', () => {
  // Phones have stored the id of the chosen theme, so the ids must not change.
  const [LIGHT, DARK, VANTERI] = ['1', '2', '4'];
  const oldDarkTheme = builtInThemes.find(({ name }) => name === 'Tovra Dark')!;

  beforeEach(() => {
    dispatch(appActions.setConfig({ themes: [{ ...oldDarkTheme, name: 'New Dark' }] }));
  });

  it('users of the dark theme get the new version', () => {
    const theme = getThemeById(DARK)(getState());
    expect(theme).toMatchObject({ id: DARK, name: 'New Dark', dark: true });
  });

  it('users of another theme get the light theme, which the app always has', () => {
    const theme = getThemeById(VANTERI)(getState());
    expect(theme).toMatchObject({ id: LIGHT, name: 'Tovra Light', dark: false });
  });
});

// The app stores this date as text.
describe('the date of the last check for updates', () => {
  const date = new Date(2026, 4, 3, 12, 30, 5);

  it('is missing before the first check', () => {
    expect(getLastCheckForUpdates(getState())).toBeUndefined();
  });

  it('is read from the stored text', () => {
    dispatch(appActions.setLastCheckForUpdates(String(date)));
    expect(getLastCheckForUpdates(getState())).toEqual(date);
  });

  // With a new object, components that show the date would render again.
  it('stays the same object if another setting changes', () => {
    dispatch(appActions.setLastCheckForUpdates(String(date)));
    const firstResult = getLastCheckForUpdates(getState());

    dispatch(appActions.setIsAdmin(true));

    expect(getLastCheckForUpdates(getState())).toBe(firstResult);
  });
});
