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
import { themes } from './themes/themes';

vi.mock('#/platform/storage', () => import('./testing/fakeStorage'));

beforeEach(() => void createTestStore([appSlice]));

describe('if the configuration from the asset host has no lists', () => {
  beforeEach(() => void dispatch(appActions.setConfig({ version: '2' })));

  it('the built-in colours and themes are used', () => {
    expect(getConfigColors(getState())).toBe(builtInColors);
    expect(getThemesFromConfig(getState())).toBe(themes);
  });

  it('the empty list of web screens is always the same object', () => {
    // If it were a new one each time, components would render again.
    expect(getWebviewScreens(getState())).toBe(getWebviewScreens(getState()));
  });
});

describe('if the configuration from the asset host lists only one of the built-in themes', () => {
  const DARK = '2';
  const VANTERI = '4';
  beforeEach(() => {
    const vanteri = themes.filter(({ id }) => id === VANTERI);
    dispatch(appActions.setConfig({ themes: vanteri }));
  });

  it('that theme can be used', () => {
    expect(getThemeById(VANTERI)(getState())).toMatchObject({ id: VANTERI, dark: true });
  });

  it('the light theme is used in place of all others', () => {
    expect(getThemeById(DARK)(getState())).toMatchObject({ id: '1', name: 'Tovra Light', dark: false });
  });
});

describe('the date of the last check for updates', () => {
  it('is missing before the first check', () => {
    expect(getLastCheckForUpdates(getState())).toBeUndefined();
  });

  it('stays the same object until there is another check', () => {
    const date = new Date(2026, 4, 3, 12, 30, 5);
    dispatch(appActions.setLastCheckForUpdates(String(date)));
    const before = getLastCheckForUpdates(getState());
    expect(before).toEqual(date);

    dispatch(appActions.setIsAdmin(true)); // any other change
    expect(getLastCheckForUpdates(getState())).toBe(before);
  });
});
