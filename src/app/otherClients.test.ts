import { beforeEach, describe, it } from 'vitest';
import { createRoutine } from './testing/newRecords';
import { HOUR, passTime } from './testing/virtualHome/virtualTime';
import {
  alice,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Alice and two others use our app, which saves the time of each change in the cloud. Another maker's app changes the
 * same home. It overwrites whole lists (`cloud.write`), and saves no times.
 *
 * At first, each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('a room that the other app removes disappears, even if Alice has renamed it', async () => {
  alice.renameRoom('Room 2', 'Bath');
  await passTime(HOUR);

  const { rooms } = cloud.shared.settings;
  cloud.write({ rooms: rooms.filter(({ name }) => name !== 'Bath') });

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

// The removal leaves an empty home. Phones must not mistake it for lost data and restore the automations.
it('automations that the other app removes disappear, even if the home has nothing else', async () => {
  await removeEverythingButAutomations();

  cloud.write({ automations: [] });

  await expectEverywhere({ automations: [] });
});

it('a routine that the other app creates with the id of a removed one is kept', async () => {
  alice.removeRoutine('Routine 3');
  await letPhonesSync();

  const party = createRoutine({ id: 203, name: 'Party', lamp: 'Lamp 1' }); // the id of 'Routine 3'
  cloud.write({ routines: [...cloud.shared.settings.routines, party] });

  await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Party'] });
});

// If the cloud has no times, phones use those that they remember.
describe('if the other app also deletes the times of our changes', () => {
  const withoutTimes = { configuration: {} }; // The cloud keeps the times in its configuration.

  it('a lamp that the other app removes disappears, although it has just sent a report', async () => {
    alice.renameRoom('Room 1', 'Hall'); // saves a time, which the other app deletes
    await letPhonesSync();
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

async function removeEverythingButAutomations(): Promise<void> {
  for (const number of [1, 2, 3]) {
    alice.removeRoom(`Room ${number}`);
    alice.removeGroup(`Group ${number}`);
    alice.removeDevice(`Lamp ${number}`);
    alice.removeRoutine(`Routine ${number}`);
    alice.removeTimer(`Timer ${number}`);
  }
  await letPhonesSync();
}
