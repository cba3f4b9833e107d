import { beforeEach, expect, it, vi } from 'vitest';
import { appActions, appSlice, getLastCheckForUpdates } from './appSlice';
import { dispatch, getState } from './store/storeAccess';
import { createTestStore } from './store/testing/createTestStore';

vi.mock('#/platform/storage', () => import('./testing/fakeStorage'));

// The app stores as text when it has last checked for updates, and reads it as a date.

const date = new Date(2026, 4, 3, 12, 30, 5);

beforeEach(() => void createTestStore([appSlice]));

it('there is no date before the first check', () => {
  expect(getLastCheckForUpdates(getState())).toBeUndefined();
});

it('the stored text becomes the same date again', () => {
  dispatch(appActions.setLastCheckForUpdates(String(date)));
  expect(getLastCheckForUpdates(getState())).toEqual(date);
});

// With a new object, components that show the date would render again.
it('the date stays the same object if another setting changes', () => {
  dispatch(appActions.setLastCheckForUpdates(String(date)));
  const firstResult = getLastCheckForUpdates(getState());

  dispatch(appActions.setIsAdmin(true));

  expect(getLastCheckForUpdates(getState())).toBe(firstResult);
});
