import { beforeEach, expect, it } from 'vitest';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  countRequestsInTenMinutesAfterSync,
  expectEverywhere,
  expectEverywhereNow,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Some clouds store values differently from how phones have sent them. For example, a phone sends the time
 * 1767225600000.125, and the cloud returns 1767225600000.1. The phone must not think that its change is missing, and save
 * it again and again.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it.each([13, 14, 15])(
  'changes are not saved endlessly if the cloud keeps only %i digits of their times',
  async (digits) => {
    letCloudRoundTimes(digits);

    alice.addRoutine('Party');
    alice.renameDevice('Lamp 1', 'Desk lamp');
    await untilDone(alice.renameAutomation('Automation 1', 'Evening'));
    letLampReportEvery(5 * SECOND); // Reports from lamps must cause no saves either.

    expect(await countRequestsInTenMinutesAfterSync()).toBe(0);
    expectEverywhereNow({ routines: ['Routine 1', 'Routine 2', 'Routine 3', 'Party'] });
  },
);

it('a new name is not saved endlessly if the cloud changes it to capitals', async () => {
  cloud.rewrite = ({ settings }) => {
    for (const automation of settings.automations) automation.name = automation.name?.toUpperCase();
  };

  await untilDone(alice.renameAutomation('Automation 1', 'Evening'));

  expect(await countRequestsInTenMinutesAfterSync()).toBe(0);
  // Alice's phone may show the name as she has typed it, and the others show it in capitals.
  expectEverywhereNow({
    automations: [{ name: expect.stringMatching(/^evening$/i) }, 'AUTOMATION 2', 'AUTOMATION 3'],
  });
});

// Phones recognise a removed room by the time of its creation.
it('a removed room disappears from a phone that was away, even if the cloud rounds times', async () => {
  letCloudRoundTimes(13);
  bob.addRoom('Attic');
  await letPhonesSync();
  alice.closeApp();
  bob.removeRoom('Attic');
  await letPhonesSync();

  await alice.openApp();

  await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

/** Lets a lamp send reports to Alice's phone until the test ends. */
function letLampReportEvery(interval: number): void {
  setInterval(() => alice.receiveReport('Lamp 1'), interval);
}

/** Makes the cloud keep only this many digits of the times of changes, which are in its configuration. */
function letCloudRoundTimes(digits: number): void {
  const round = (value: unknown): unknown => {
    if (typeof value === 'number') return Number(value.toPrecision(digits));
    return isRecord(value) ? mapEntries(value, round) : value;
  };
  cloud.rewrite = ({ settings }) => {
    Object.assign(settings.configuration, round(settings.configuration));
  };
}
