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

// `toBe` checks that a function returns the same object again. With a new object each time, components would render again.

beforeEach(() => void createTestStore([appSlice]));

describe('if the app’s configuration has no lists', () => {
  beforeEach(() => void dispatch(appActions.setConfig({ version: '2' })));

  it('the built-in colours and themes are used', () => {
    expect(getConfigColors(getState())).toBe(builtInColors);
    expect(getThemesFromConfig(getState())).toBe(builtInThemes);
  });

  it('the empty list of web screens is always the same object', () => {
    const screens = getWebviewScreens(getState());
    expect(getWebviewScreens(getState())).toBe(screens);
  });
});

describe('if the app’s configuration has a list of themes', () => {
  const darkTheme = builtInThemes.find(({ id }) => id === '2')!;
  beforeEach(() => void dispatch(appActions.setConfig({ themes: [{ ...darkTheme, name: 'New Dark' }] })));

  it('a listed theme replaces the built-in one', () => {
    expect(getThemeById('2')(getState())).toMatchObject({ id: '2', name: 'New Dark', dark: true });
  });

  it('the built-in light theme is used in place of one that isn’t in the list', () => {
    const idOutsideList = '4';
    const used = getThemeById(idOutsideList)(getState());
    expect(used).toMatchObject({ id: '1', name: 'Tovra Light', dark: false });
  });
});

describe('the date of the last check for updates', () => {
  const date = new Date(2026, 4, 3, 12, 30, 5);

  it('is missing before the first check', () => {
    expect(getLastCheckForUpdates(getState())).toBeUndefined();
  });

  it('is stored as text, and returned as a date', () => {
    dispatch(appActions.setLastCheckForUpdates(String(date)));
    expect(getLastCheckForUpdates(getState())).toEqual(date);
  });

  it('stays the same object if another setting changes', () => {
    dispatch(appActions.setLastCheckForUpdates(String(date)));
    const firstResult = getLastCheckForUpdates(getState());

    dispatch(appActions.setIsAdmin(true));

    expect(getLastCheckForUpdates(getState())).toBe(firstResult);
  });
});
