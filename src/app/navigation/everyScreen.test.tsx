import { expect, test } from 'vitest';
import { RoomRoute } from '#/core/navigation/routes';
import { sleep } from '#/core/time';
import { everyScreen, openingOf } from '../testing/openings';
import { getFrontScreen, openScreen } from '../testing/openScreen';
import { removals } from '../testing/sampleHome';

/*
 * These tests open every screen of the app in English and on an upright phone. In `spokenScreens.test.tsx`, the app is in
 * German and the phone is held sideways, where forms for routines and Music Sync, for example, have another layout.
 */

test.each(everyScreen.filter((name) => !openingOf(name).record))('%s opens without errors', async (name) => {
  await openScreen(name); // fails if the app logs an error
});

// The other screens belong to a device, a room or another record, which another phone can remove.
const screensWithRecord = everyScreen.flatMap((name) => {
  const { record, staysOpen, screenBelow = RoomRoute.DEVICES } = openingOf(name);
  if (!record) return [];
  const reaction = staysOpen ? 'stays open, because its changes can still be saved' : 'closes';
  return [[name, record, reaction, staysOpen ? name : screenBelow] as const];
});

test.each(screensWithRecord)(
  '%s: if another phone removes its %s, it %s',
  async (name, record, _, visibleScreen) => {
    const { store, takeSent, logError } = await openScreen(name);
    takeSent();

    store.dispatch(removals[record]());
    // The sync may still change `settingsSync` and `app`. All the rest must stay the same.
    const { settingsSync, app, ...homeAfterRemoval } = store.getState();
    await expect.poll(getFrontScreen).toBe(visibleScreen);
    await sleep(50); // until everything that reacts to the removal has done so

    expect(getFrontScreen()).toBe(visibleScreen);
    for (const [part, content] of Object.entries(homeAfterRemoval))
      expect(store.getState(), `${part}, changed by the screen`).toHaveProperty(part, content);
    expect(takeSent(), 'commands to devices').toEqual([]);
    expect(logError).not.toHaveBeenCalled();
  },
);
