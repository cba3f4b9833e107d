import { beforeEach, expect, test, vi } from 'vitest';
import type { RouteName } from '#/core/navigation/navigation';
import { sleep } from '#/core/time';
import {
  closingScreens,
  generalScreens,
  getFrontScreen,
  lastingScreens,
  openScreen,
} from '../testing/openScreen';
import { type RecordKind, removals } from '../testing/sampleHome';

/*
 * These tests open every screen of the app, in a home with one record of each kind: a room, a group, a routine and so on.
 * Many screens belong to one of these records, which another phone can remove.
 *
 * The lists of screens come from `openings.ts`. The app doesn't compile if a screen is missing there.
 */

const consoleError = vi.spyOn(console, 'error');
beforeEach(() => {
  consoleError.mockClear();
});

test.each(generalScreens)('%s opens', async (name) => {
  await openScreen(name);

  expect(consoleError).not.toHaveBeenCalled();
});

// For example, the settings of a device close.
test.each(closingScreens)('%s closes if another phone removes its %s', (name, record, screenBelow) =>
  expectAfterRemoval(name, record, screenBelow),
);

// For example, the editor for the trigger of an automation stays open.
test.each(lastingScreens)(
  '%s stays open if another phone removes its %s, so that changes can be saved',
  (name, record) => expectAfterRemoval(name, record, name),
);

/**
 * Opens a screen, removes its record, and expects that the user then sees the given screen. The removal must not make the
 * opened screen change the home or send commands.
 */
async function expectAfterRemoval(name: RouteName, record: RecordKind, visibleScreen: RouteName) {
  const { store, takeSent } = await openScreen(name);
  takeSent();

  store.dispatch(removals[record]());
  // The sync may still change `settingsSync` and `app`. All the rest must stay the same.
  const { settingsSync, app, ...homeAfterRemoval } = store.getState();
  await expect.poll(getFrontScreen).toBe(visibleScreen);
  await sleep(50); // until everything that reacts to the removal has done so

  expect(getFrontScreen()).toBe(visibleScreen);
  expect(store.getState(), 'changes by the screen').toMatchObject(homeAfterRemoval);
  expect(takeSent(), 'commands to devices').toEqual([]);
  expect(consoleError).not.toHaveBeenCalled();
}
