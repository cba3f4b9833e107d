import { beforeEach, describe, it } from 'vitest';
import { createRoutine } from './testing/newRecords';
import { withEmptyLists } from './testing/virtualHome/interceptRequests';
import { HOUR, passTime } from './testing/virtualHome/virtualTime';
import {
  alice,
  cloud,
  expectEverywhere,
  letPhonesSync,
  makeFirstChange,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Alice and two others use our app, which saves the time of each change in the cloud. Another maker's app changes the
 * same home. It overwrites whole lists (`cloud.write`), and saves no times.
 *
 * At first, each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('a room that the other app removes disappears, although Alice renamed it an hour ago', async () => {
  alice.renameRoom('Room 2', 'Bath');
  await passTime(HOUR);

  const { rooms } = cloud.shared.settings;
  cloud.write({ rooms: rooms.filter(({ name }) => name !== 'Bath') });

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

// If all lists in the cloud are empty, phones could think that it has lost them, and restore their records.
it('automations that the other app removes disappear, even if they were the last records', async () => {
  await removeEverythingButAutomations();
  alice.linkVoiceAssistant(); // any change, because phones accept all empty lists until the cloud has times
  await letPhonesSync();

  cloud.write({ automations: [] });

  await expectEverywhere({ automations: [] });
});

it('a routine that the other app creates with the id of a removed one is kept', async () => {
  const idOfRoutine3 = 203; // in the home with which each test starts
  alice.removeRoutine('Routine 3');
  await letPhonesSync();

  const party = createRoutine({ id: idOfRoutine3, name: 'Party', lamp: 'Lamp 1' });
  cloud.write({ routines: [...cloud.shared.settings.routines, party] });

  await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Party'] });
});

// If the cloud has no times, phones use those that they remember.
describe('if the other app also deletes the times of our changes', () => {
  const withoutTimes = { configuration: {} }; // The cloud keeps the times in its configuration.

  it('a lamp that the other app removes disappears, although it has just sent a report', async () => {
    await makeFirstChange(); // so that the cloud has times, which the other app can delete
    alice.receiveReport('Lamp 2'); // changes the lamp's record on her phone, which must not bring the lamp back

    const { devices } = cloud.shared.settings;
    cloud.write({ devices: devices.filter(({ name }) => name !== 'Lamp 2'), ...withoutTimes });

    await expectEverywhere({ devices: ['Lamp 1', 'Lamp 3'] });
  });

  it('a room gets the name that the other app has given it', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();

    const [hall, ...others] = cloud.shared.settings.rooms;
    cloud.write({ rooms: [{ ...hall!, name: 'Attic' }, ...others], ...withoutTimes });

    await expectEverywhere({ rooms: ['Attic', 'Room 2', 'Room 3'] });
  });
});

/** The other app removes everything else, and Alice's phone reads the home. */
async function removeEverythingButAutomations(): Promise<void> {
  const { automations } = cloud.shared.settings;
  cloud.write({ ...withEmptyLists(cloud.shared.settings), automations });
  alice.reconnect();
  await letPhonesSync();
}
