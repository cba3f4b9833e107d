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
 * An app of another maker changes the home as well (`cloud.write`). It overwrites whole lists, and doesn't save the
 * times of its changes, by which phones find the latest version of each record. The cloud has these times, in its
 * `configuration`, only after a phone has changed something.
 *
 * At first, each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('a room that the other app removes disappears, although a user renamed it an hour ago', async () => {
  alice.renameRoom('Room 2', 'Bath');
  await passTime(HOUR);

  const { rooms } = cloud.shared.settings;
  cloud.write({ rooms: rooms.filter(({ name }) => name !== 'Bath') });

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

it('all automations disappear if the other app removes them, even if that leaves the home empty', async () => {
  await removeEverythingButAutomations();

  cloud.write({ automations: [] }); // The home is now empty, which could look like a loss of data.

  await expectEverywhere({ automations: [] });
});

async function removeEverythingButAutomations(): Promise<void> {
  const { automations } = cloud.shared.settings;
  cloud.write({ ...withEmptyLists(cloud.shared.settings), automations });
  alice.reconnect();
  await letPhonesSync();
  alice.linkVoiceAssistant(); // a first change that needs no other records, so that the cloud has times
  await letPhonesSync();
}

it('a routine that the other app creates with the id of a removed one is kept', async () => {
  const idOfRoutine3 = 203;
  alice.removeRoutine('Routine 3');
  await letPhonesSync();

  const party = createRoutine({ id: idOfRoutine3, name: 'Party', lamp: 'Lamp 1' });
  cloud.write({ routines: [...cloud.shared.settings.routines, party] });

  await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Party'] });
});

describe('if the other app also deletes the times of all changes', () => {
  const withoutTimes = { configuration: {} }; // The times are stored in there.

  it('a lamp that the app removes disappears, although the lamp has just sent a report', async () => {
    await makeFirstChange(); // so that the cloud has times, which the other app then deletes
    alice.receiveReport('Lamp 2');

    const { devices } = cloud.shared.settings;
    cloud.write({ devices: devices.filter(({ name }) => name !== 'Lamp 2'), ...withoutTimes });

    await expectEverywhere({ devices: ['Lamp 1', 'Lamp 3'] });
  });

  it('a room gets the name that the app has given it', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();

    const [hall, ...others] = cloud.shared.settings.rooms;
    cloud.write({ rooms: [{ ...hall!, name: 'Attic' }, ...others], ...withoutTimes });

    await expectEverywhere({ rooms: ['Attic', 'Room 2', 'Room 3'] });
  });
});
