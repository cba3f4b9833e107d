import { expect, it } from 'vitest';
import { startAppWithPurifier } from './testing/appWithPurifier';

it('a report does not undo a command that is still on its way, but its other values are shown', async () => {
  const app = startAppWithPurifier();
  app.purifierReports({ fan: 1, isLocked: true });
  await app.seconds(1);
  app.userSetsFanOverSlowNetwork(3);

  await app.seconds(1); // the app shows reports after two seconds

  expect(app.shownState()).toEqual({ fan: 3, isLocked: true });
});
