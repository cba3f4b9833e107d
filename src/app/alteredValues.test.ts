import { beforeEach, expect, it } from 'vitest';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Some clouds store values differently from how phones have sent them. A phone could then take its own change for missing,
 * and save it again for ever.
 *
 * `expectEverywhere` waits until everything is synced. It fails if a phone then sends any request within ten minutes, or if
 * the cloud or a phone has other lists.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

// Phones send the times of changes in milliseconds with a fraction, such as 1767225600000.125: 13 digits before the point.
it.each([13, 14, 15])(
  'changes are not saved endlessly if the cloud keeps only %i digits of their times',
  async (digits) => {
    roundTimes(digits);

    alice.addRoutine('Party');
    void alice.renameAutomation('Automation 1', 'Evening');
    alice.renameDevice('Lamp 1', 'Desk lamp');
    // Reports alone must not cause requests either. The clock is virtual, and stops after the test.
    setInterval(() => alice.receiveReport('Lamp 1'), 5 * SECOND);

    await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Routine 3', 'Party'] });
  },
);

it('a new name is not saved endlessly if the cloud changes it to capitals', async () => {
  cloud.rewrite = ({ settings }) => {
    for (const automation of settings.automations) automation.name = automation.name?.toUpperCase();
  };

  void alice.renameAutomation('Automation 1', 'Evening');

  // Alice's phone may show the name as she has typed it, and the others show it in capitals.
  await expectEverywhere({
    automations: [{ name: expect.stringMatching(/^evening$/i) }, 'AUTOMATION 2', 'AUTOMATION 3'],
  });
});

it('a removed room disappears from a phone that was away, even if the cloud rounds times', async () => {
  roundTimes(13);
  bob.addRoom('Attic');
  await letPhonesSync();
  alice.closeApp();
  bob.removeRoom('Attic'); // the removal identifies the room by the time of its creation, which is rounded
  await letPhonesSync();

  await alice.openApp();

  await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

/** Makes the cloud keep only this many digits of the times of changes. */
function roundTimes(digits: number): void {
  const round = (value: unknown): unknown => {
    if (typeof value === 'number') return Number(value.toPrecision(digits));
    return isRecord(value) ? mapEntries(value, round) : value;
  };
  cloud.rewrite = ({ settings: { configuration } }) => Object.assign(configuration, round(configuration));
}
