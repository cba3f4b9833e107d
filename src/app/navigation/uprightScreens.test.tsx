import { expect, test } from 'vitest';
import { everyScreen, openingOf } from '../testing/openings';
import { getOpenScreens, openScreen } from '../testing/openScreen';

/*
 * In English and on an upright phone, a screen shows other texts and more pictures than in `spokenScreens.test.tsx`, where
 * the app is in German and the phone is held sideways. `removedRecords.test.tsx` opens the screens of devices, rooms and
 * other records like this, so these are the rest.
 */
test.each(everyScreen.filter((name) => !openingOf(name).record))(
  '%s opens on an upright phone',
  async (name) => {
    await openScreen(name);

    expect(getOpenScreens()).toContain(name);
  },
);
