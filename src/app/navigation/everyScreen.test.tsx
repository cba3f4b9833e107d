import { expect, test } from 'vitest';
import { RoomRoute } from '#/core/navigation/routes';
import { sleep } from '#/core/time';
import { everyScreen, openingOf } from '../testing/openings';
import { getFrontScreen, getOpenScreens, openScreen } from '../testing/openScreen';
import { removals } from '../testing/sampleHome';

/*
 * These tests open every screen of the app in English and on an upright phone. It shows other texts and more pictures there
 * than in `spokenScreens.test.tsx`, where the app is in German and the phone is held sideways.
 */

test.each(everyScreen.filter((name) => !openingOf(name).record))('%s opens', async (name) => {
  await openScreen(name);

  expect(getOpenScreens()).toContain(name);
});

// The other screens belong to a device, a room or another record, which another phone can remove.
const screensWithRecord = everyScreen.flatMap((name) => {
  const { record, staysOpen, screenBelow = RoomRoute.DEVICES } = openingOf(name);
  // A screen with changes that can still be saved stays open.
  return record ? [[name, record, staysOpen ? name : screenBelow] as const] : [];
});

test.each(screensWithRecord)(
  '%s: if another phone removes its %s, the user sees %s',
  async (name, record, visibleScreen) => {
    const { store, takeSent, logError } = await openScreen(name);
    takeSent();

    store.dispatch(removals[record]());
    // The sync may still change `settingsSync` and `app`. All the rest must stay the same.
    const { settingsSync, app, ...homeAfterRemoval } = store.getState();
    await expect.poll(getFrontScreen).toBe(visibleScreen);
    await sleep(50); // until everything that reacts to the removal has done so

    expect(getFrontScreen()).toBe(visibleScreen);
    for (const [part, content] of Object.entries(homeAfterRemoval))
      expect(store.getState(), 'changed by the screen').toMatchObject({ [part]: content });
    expect(takeSent(), 'commands to devices').toEqual([]);
    expect(logError).not.toHaveBeenCalled();
  },
);
