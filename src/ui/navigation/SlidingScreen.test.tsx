import { expect, test } from 'vitest';
import { openListOfDevices } from './testing/openListOfDevices';

// React renders a new screen in the background, and starts again whenever another part of the app changes. So a lamp that
// sends reports all the time could keep the new screen empty.
test('a new screen shows its content within two seconds, even if a lamp sends reports all the time', async () => {
  const app = await openListOfDevices();
  app.startReports();

  await app.openDetails();

  // Counts reports instead of seconds, because a busy computer delays both the screen and the reports.
  const REPORTS_IN_TWO_SECONDS = 60;
  expect(app.countReports()).toBeLessThan(REPORTS_IN_TWO_SECONDS);
});
