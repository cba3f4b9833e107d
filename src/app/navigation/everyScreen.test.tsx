import { expect, test } from 'vitest';
import { everyScreen, openingOf } from '../testing/openings';
import { openScreen } from '../testing/openScreen';

// Opens the screens in English, on an upright phone, because some texts and layouts exist only there. `openScreen` fails if a
// heading doesn't get the focus. That also happens if its English text is empty, which the tests in German can't notice. The
// tests in `removedRecords.test.tsx` do the same for screens that show a record.

test.each(everyScreen.filter((name) => !openingOf(name).record))('%s opens without errors', async (name) => {
  const { logError } = await openScreen(name);

  expect(logError).not.toHaveBeenCalled();
});
