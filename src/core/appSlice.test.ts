import { expect, it, vi } from 'vitest';
import { customColors } from './appConfig/customColors';
import * as app from './appSlice';
import { themes } from './themes/themes';

vi.mock('#/platform/storage', () => ({ openStorage: () => ({}) }));

const { appActions, appSlice } = app;
const after = (...actions: Parameters<typeof appSlice.reducer>[1][]) => ({
  app: actions.reduce(appSlice.reducer, appSlice.getInitialState()),
});

it('falls back to the built-in lists if a remote configuration has none', () => {
  const state = after(appActions.setConfig({ version: '2' }));
  expect(app.getConfigColors(state)).toBe(customColors);
  expect(app.getThemesFromConfig(state)).toBe(themes);
  expect(app.getWebviewScreens(state)).toBe(app.getWebviewScreens(state));
});

it('uses the light theme for an id that is missing in the configured list, even if the theme is built in', () => {
  const state = after(appActions.setConfig({ themes: themes.slice(3, 4) }));
  expect(app.getThemeById('4')(state)).toMatchObject({ id: '4', dark: true });
  expect(app.getThemeById('9')(state)).toMatchObject({ id: '1', dark: false });
});

it('returns the date of the last check as the same object until it changes', () => {
  const now = new Date(2026, 4, 3, 12, 30, 5);
  const state = after(appActions.setLastCheckForUpdates(String(now)));
  expect(app.getLastCheckForUpdates(state)).toEqual(now);
  const later = { app: appSlice.reducer(state.app, appActions.setIsAdmin(true)) };
  expect(app.getLastCheckForUpdates(later)).toBe(app.getLastCheckForUpdates(state));
  expect(app.getLastCheckForUpdates(after())).toBeUndefined();
});
