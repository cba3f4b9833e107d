import { it } from 'vitest';
import { createRoutine } from './testing/newRecords';
import { withEmptyLists } from './testing/virtualHome/interceptRequests';
import { HOUR, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, cloud, expectEverywhere } from './testing/virtualHome/virtualUsers';

/*
 * Another app changes the same home. It overwrites whole lists (`cloud.write`), and doesn't save when records were
 * changed.
 */

it('removes a room that another app has removed, although a user renamed it an hour ago', async () => {
  alice.renameRoom('Room 2', 'Bath');
  await passTime(HOUR);

  const { rooms } = cloud.shared.settings;
  cloud.write({ rooms: rooms.filter(({ name }) => name !== 'Bath') });

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

it('removes a lamp that another app has removed, although the lamp has just sent a report', async () => {
  alice.renameRoom('Room 1', 'Hall'); // the cloud has change times only from the first change on
  await passTime(MINUTE);
  alice.receiveReport('Lamp 2');

  const { devices } = cloud.shared.settings;
  cloud.write({ devices: devices.filter(({ name }) => name !== 'Lamp 2'), configuration: {} });

  await expectEverywhere({ devices: ['Lamp 1', 'Lamp 3'] });
});

it('removes all automations that another app has removed, even if the home has nothing else', async () => {
  const { settings } = cloud.shared;
  cloud.write({ ...withEmptyLists(settings), automations: settings.automations });
  alice.reconnect();
  await passTime(10 * SECOND);
  alice.linkVoiceAssistant();
  await passTime(MINUTE);

  cloud.write({ automations: [] });

  await expectEverywhere({ automations: [] });
});

it('shows the name that another app has given a room, although the app has deleted all change times', async () => {
  alice.renameRoom('Room 1', 'Hall');
  await passTime(MINUTE);

  const [hall, ...others] = cloud.shared.settings.rooms;
  cloud.write({ rooms: [{ ...hall!, name: 'Attic' }, ...others], configuration: {} });

  await expectEverywhere({ rooms: ['Attic', 'Room 2', 'Room 3'] });
});

it('keeps a routine that another app has created with the number of a removed one', async () => {
  alice.removeRoutine('Routine 3');
  await passTime(MINUTE);

  const party = createRoutine({ id: 203, name: 'Party', lamp: 'Lamp 1' });
  cloud.write({ routines: [...cloud.shared.settings.routines, party] });

  await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Party'] });
});
