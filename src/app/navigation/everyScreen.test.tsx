import { expect, test } from 'vitest';
import type { RouteName } from '#/core/navigation/navigation';
import { RoomRoute } from '#/core/navigation/routes';
import { sleep } from '#/core/time';
import { everyScreen, openingOf } from '../testing/openings';
import { getFrontScreen, openScreen } from '../testing/openScreen';
import { removals } from '../testing/sampleHome';

/*
 * These tests open every screen on an upright phone. Some layouts exist only there: `spokenScreens.test.tsx` opens the
 * screens on a phone that is held sideways.
 */

const screensWithRecord = everyScreen.filter((name) => openingOf(name).record);
const otherScreens = everyScreen.filter((name) => !openingOf(name).record);

test.each(otherScreens)('%s opens without errors', async (name) => {
  await openScreen(name); // fails if the app logs an error, also in the tests below
});

test.each(screensWithRecord.filter((name) => !openingOf(name).staysOpen))(
  '%s closes if another phone removes the record that it shows',
  async (name) => {
    const { screenBelow = RoomRoute.DEVICES } = openingOf(name);
    await expectAfterRemoval(name, screenBelow);
  },
);

test.each(screensWithRecord.filter((name) => openingOf(name).staysOpen))(
  '%s stays open if another phone removes the record that it shows, because the changes can still be saved',
  async (name) => {
    await expectAfterRemoval(name, name);
  },
);

async function expectAfterRemoval(name: RouteName, visibleScreen: RouteName): Promise<void> {
  const { store, takeSent, logError } = await openScreen(name);
  takeSent();

  store.dispatch(removals[openingOf(name).record!]());
  const stateAfterRemoval = store.getState();
  await expect.poll(getFrontScreen).toBe(visibleScreen);
  await sleep(50); // until everything that reacts to the removal has done so

  expect(getFrontScreen()).toBe(visibleScreen);
  // Only the sync may change anything. The screen must not, for example by saving the removed record again.
  const changedBySync = { settingsSync: expect.anything(), app: expect.anything() };
  expect(store.getState()).toEqual({ ...stateAfterRemoval, ...changedBySync });
  expect(takeSent(), 'commands to devices').toEqual([]);
  expect(logError).not.toHaveBeenCalled();
}
