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

/*
 * These functions read the app's configuration and settings from the store. They return the same object until its
 * value changes, which `toBe` checks. If it were a new object each time, components would render again.
 */

beforeEach(() => void createTestStore([appSlice]));

describe('if the configuration from the asset host has no lists', () => {
  beforeEach(() => void dispatch(appActions.setConfig({ version: '2' })));

  it('the built-in colours and themes are used', () => {
    expect(getConfigColors(getState())).toBe(builtInColors);
    expect(getThemesFromConfig(getState())).toBe(builtInThemes);
  });

  it('the empty list of web screens is always the same object', () => {
    const firstResult = getWebviewScreens(getState());
    const secondResult = getWebviewScreens(getState());
    expect(secondResult).toBe(firstResult);
  });
});

describe('if the configuration from the asset host lists only the theme "Vanteri"', () => {
  const LIGHT = '1';
  const DARK = '2';
  const VANTERI = '4';
  beforeEach(() => {
    const builtIn = builtInThemes.find(({ id }) => id === VANTERI)!;
    dispatch(appActions.setConfig({ themes: [{ ...builtIn, name: 'New Vanteri' }] }));
  });

  it('a user of this theme gets the listed one, not the built-in one', () => {
    expect(getThemeById(VANTERI)(getState())).toMatchObject({ id: VANTERI, name: 'New Vanteri', dark: true });
  });

  it('a user of the dark theme, which isn’t listed, gets the default theme, which is light', () => {
    expect(getThemeById(DARK)(getState())).toMatchObject({ id: LIGHT, name: 'Tovra Light', dark: false });
  });
});

describe('the date of the last check for updates', () => {
  it('is missing before the first check', () => {
    expect(getLastCheckForUpdates(getState())).toBeUndefined();
  });

  describe('after a check', () => {
    const date = new Date(2026, 4, 3, 12, 30, 5);
    beforeEach(() => void dispatch(appActions.setLastCheckForUpdates(String(date)))); // stored as text

    it('is returned as a date', () => {
      expect(getLastCheckForUpdates(getState())).toEqual(date);
    });

    it('stays the same object if another setting changes', () => {
      const firstResult = getLastCheckForUpdates(getState());
      dispatch(appActions.setIsAdmin(true));
      expect(getLastCheckForUpdates(getState())).toBe(firstResult);
    });
  });
});
