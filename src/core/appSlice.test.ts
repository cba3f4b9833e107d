import { beforeEach, describe, expect, it, vi } from 'vitest';
import { customColors } from './appConfig/customColors';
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
import { themes } from './themes/themes';

vi.mock('#/platform/storage', () => ({ openStorage: () => ({}) }));

beforeEach(() => void createTestStore([appSlice]));

describe('if the remote configuration has no lists', () => {
  beforeEach(() => void dispatch(appActions.setConfig({ version: '2' })));

  it('the built-in ones are used', () => {
    expect(getConfigColors(getState())).toBe(customColors);
    expect(getThemesFromConfig(getState())).toBe(themes);
  });

  it('the empty list of web screens is always the same object, so that components don’t render again', () => {
    expect(getWebviewScreens(getState())).toBe(getWebviewScreens(getState()));
  });
});

it('uses the light theme for an id that is missing in the configured list, even if the theme is built in', () => {
  const darkTheme = themes.find(({ id }) => id === '4')!;
  dispatch(appActions.setConfig({ themes: [darkTheme] }));
  expect(getThemeById('4')(getState())).toMatchObject({ id: '4', dark: true });
  expect(getThemeById('2')(getState())).toMatchObject({ id: '1', dark: false });
});

describe('the date of the last check for updates', () => {
  it('is missing before the first check', () => {
    expect(getLastCheckForUpdates(getState())).toBeUndefined();
  });

  it('stays the same object until it changes', () => {
    const date = new Date(2026, 4, 3, 12, 30, 5);
    dispatch(appActions.setLastCheckForUpdates(String(date)));
    const before = getLastCheckForUpdates(getState());
    dispatch(appActions.setIsAdmin(true));
    expect(before).toEqual(date);
    expect(getLastCheckForUpdates(getState())).toBe(before);
  });
});
