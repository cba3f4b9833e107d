import { expect, it } from 'vitest';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, cloud, expectEverywhere, untilSynced } from './testing/virtualHome/virtualUsers';

/* The cloud stores some values differently from how phones have sent them. */

it('removes a new room on a phone that was away, although the cloud has rounded the time of its creation', async () => {
  storeNumbersWithDigits(13);
  bob.addRoom('Attic');
  await passTime(MINUTE);
  alice.closeApp();
  bob.removeRoom('Attic');
  await passTime(MINUTE);

  await alice.openApp();

  await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

it.each([13, 14, 15])('stops syncing although the cloud keeps only %i digits of a number', async (digits) => {
  storeNumbersWithDigits(digits);

  alice.addRoutine(204, 'Party');
  void alice.renameAutomation('Automation 1', 'Evening');
  alice.renameDevice('Lamp 1', 'Desk lamp');
  setInterval(() => alice.receiveReport('Lamp 1'), 5 * SECOND);

  await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Routine 3', 'Party'] });
});

it('stops syncing although the cloud changes the names of automations to capitals', async () => {
  cloud.rewrite = ({ settings }) => {
    for (const automation of settings.automations) automation.name = automation.name?.toUpperCase();
  };

  void alice.renameAutomation('Automation 1', 'Evening');

  for (const { automations } of await untilSynced())
    expect(automations.map(({ name }) => String(name).toUpperCase())).toEqual([
      'EVENING',
      'AUTOMATION 2',
      'AUTOMATION 3',
    ]);
});

/** Makes the cloud round all numbers in the app's settings, which include the times of changes. */
function storeNumbersWithDigits(digits: number): void {
  const round = (value: unknown): unknown => {
    if (typeof value === 'number') return Number(value.toPrecision(digits));
    return isRecord(value) ? mapEntries(value, round) : value;
  };
  cloud.rewrite = ({ settings: { configuration } }) => Object.assign(configuration, round(configuration));
}
