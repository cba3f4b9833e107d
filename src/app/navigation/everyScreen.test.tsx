import { test } from 'vitest';
import { everyScreen, openingOf } from '../testing/openings';
import { openScreen } from '../testing/openScreen';

/*
 * Here, the app is in English and the phone is upright. `removedRecords.test.tsx` opens the screens of devices, rooms and other
 * records in the same way. In `spokenScreens.test.tsx`, the app is in German and the phone is held sideways, where forms for
 * routines and Music Sync, for example, have another layout.
 */
test.each(everyScreen.filter((name) => !openingOf(name).record))('%s opens without errors', async (name) => {
  await openScreen(name); // fails if the app logs an error
});
