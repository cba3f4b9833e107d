import { describe, expect, it } from 'vitest';
import { startAppWithPurifier } from './testing/appWithPurifier';

// An air purifier often sends several reports in a row. The app collects them for a few seconds before it shows them.

describe('a report that arrives after the user has set the fan', () => {
  it('is shown, because it is newer than the user’s command', async () => {
    const app = startAppWithPurifier();
    app.userSetsFan(3);
    await app.seconds(1);

    app.purifierReports({ fan: 2 });
    await app.seconds(10);

    expect(app.shownState()).toEqual({ fan: 2 });
    expect(app.questionsToPurifier()).toBe(0);
  });

  it('is shown even if the phone’s clock is set back by an hour in the meantime', async () => {
    const app = startAppWithPurifier();
    app.userSetsFan(3);
    await app.seconds(1);
    app.phoneIsSetBackByAnHour();

    app.purifierReports({ fan: 2 });
    await app.seconds(10);

    expect(app.shownState()).toEqual({ fan: 2 });
    expect(app.questionsToPurifier()).toBe(0);
  });
});

// The collected report is older than the user's change, so it would bring back the old speed.
describe('if the user sets the fan while the app is still collecting reports,', () => {
  it('the collected report is not shown', async () => {
    const app = startAppWithPurifier();
    app.purifierReports({ fan: 1 });
    await app.seconds(1);

    app.userSetsFan(3);
    await app.seconds(10);

    expect(app.shownState()).toEqual({ fan: 3 });
  });

  it('the app asks the purifier for its current state three seconds later', async () => {
    const app = startAppWithPurifier();
    app.purifierReports({ fan: 1 });
    await app.seconds(1);

    app.userSetsFan(3);
    await app.seconds(2.9);
    expect(app.questionsToPurifier()).toBe(0);

    await app.seconds(0.1);
    expect(app.questionsToPurifier()).toBe(1);
  });

  it('a later report is collected together with the first one, so it is not shown either', async () => {
    const app = startAppWithPurifier();
    app.purifierReports({ fan: 1 });
    await app.seconds(1);

    app.userSetsFan(3);
    await app.seconds(2);
    app.purifierReports({ fan: 1 });
    await app.seconds(1);
    expect(app.questionsToPurifier()).toBe(1);

    await app.seconds(10);
    expect(app.shownState()).toEqual({ fan: 3 });
  });

  it('a report that arrives after the app has asked is shown', async () => {
    const app = startAppWithPurifier();
    app.purifierReports({ fan: 1 });
    await app.seconds(1);

    app.userSetsFan(3);
    await app.seconds(3);
    expect(app.questionsToPurifier()).toBe(1);

    app.purifierReports({ fan: 2 });
    await app.seconds(10);
    expect(app.shownState()).toEqual({ fan: 2 });
    expect(app.questionsToPurifier()).toBe(1); // not again
  });
});
