/*
 * Lets users change a shared home while their phones are offline, reconnects them, and checks that
 * the changes merge into one home. The first two tests follow single changes, the third has three
 * users edit the same records, and the last plays a repeatable random sequence.
 */
import { beforeEach, expect, it, onTestFailed } from 'vitest';
import { createRandom } from '#/core/testing/createRandom';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  expectInCloud,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'.
beforeEach(() => startSharedHome());

it('changes that were made offline are uploaded, even after a restart of the app', async () => {
  alice.goOffline();
  alice.addRoom('Attic');
  alice.removeRoom('Room 1');
  bob.addRoom('Cellar');
  await letPhonesSync();
  expectInCloud({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Cellar'] });

  alice.closeApp();
  alice.goOnline();
  await alice.reopenApp();

  // Alice's two changes are applied to the current list, so Bob's room survives although her phone
  // hadn't seen it when she made them.
  await expectEverywhere({ rooms: ['Room 2', 'Room 3', 'Cellar', 'Attic'] });
});

it('a phone that was offline drops a room that another phone has removed in the meantime', async () => {
  alice.addRoom('Attic');
  // Attic must be in the cloud before Alice goes offline. Otherwise it would be an unsaved
  // addition, which has to be uploaded and not dropped.
  await letPhonesSync();
  alice.goOffline();
  bob.removeRoom('Attic');
  await letPhonesSync();
  expect(alice.rooms()).toContain('Attic');

  alice.goOnline();

  await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

it('nothing is lost if three users change the same home offline', async () => {
  for (const user of [alice, bob, carol]) user.goOffline();

  alice.renameRoom('Room 1', 'Hall');
  alice.moveToRoom('Lamp 1', 'Room 2');
  alice.changeRoutine('Routine 2', { name: 'Dawn' });
  alice.removeRoutine('Routine 1');
  alice.removeGroup('Group 2');
  alice.addTimer('Tea');
  // The pause gives each user's changes a later time than the previous user's, which decides who
  // wins when both change the same field.
  await passTime(SECOND);

  bob.renameRoom('Room 1', 'Bath'); // replaces Alice's name
  bob.changeGroup('Group 2', { name: 'Shelf' }); // has no effect, because Alice has removed the group
  bob.renameDevice('Lamp 2', 'Desk lamp');
  bob.removeTimer('Timer 1');
  bob.addRoom('Attic');
  bob.addRoutine('Party');
  bob.addTimer('Eggs');
  await passTime(SECOND);

  carol.addRoom('Cellar');
  carol.moveToRoom('Lamp 1', 'Cellar'); // replaces Alice's choice
  carol.removeRoom('Room 3');
  carol.changeGroup('Group 1', { name: 'Sofa' });
  carol.changeRoutine('Routine 2', { hour: 5 }); // keeps Alice's name
  carol.removeDevice('Lamp 3'); // also removes its routine and timer, "Routine 3" and "Timer 3"

  const random = createRandom(1);
  cloud.getRequestDelay = () => SECOND * random(); // so that requests overtake each other
  for (const user of [alice, bob, carol]) user.goOnline();

  // Lamp 1 ends in Cellar, so Room 2 keeps only Lamp 2. Rooms and groups still list that lamp by
  // its old name, while the devices show Desk lamp. Timer 1 is gone through Bob and Timer 3
  // through Lamp 3, which leaves Timer 2 and the two new ones.
  await expectEverywhere({
    rooms: [
      { name: 'Bath', devices: [] },
      { name: 'Room 2', devices: ['Lamp 2'] },
      { name: 'Cellar', devices: ['Lamp 1'] },
      { name: 'Attic', devices: [] },
    ],
    deviceGroups: [
      { name: 'Sofa', devices: ['Lamp 2'] },
      { name: 'Group 3', devices: ['Lamp 1', 'Lamp 2'] },
    ],
    devices: ['Lamp 1', 'Desk lamp'],
    routines: [
      { name: 'Dawn', hour: 5 },
      { name: 'Party', hour: 6 },
    ],
    timers: ['Timer 2', 'Tea', 'Eggs'],
  });
});

it('two phones that go offline again and again lose no rooms', async () => {
  const random = createRandom(1038);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  // Holds the rooms that each user has added and not yet removed. Users remove only rooms of their
  // own, so the expected result doesn't depend on whose change arrives first.
  const newRooms = new Map([alice, bob].map((user) => [user, [] as string[]]));
  const history: string[] = [];
  onTestFailed(() => console.log(history.join('\n')));

  for (let step = 1; step <= 80; step++) {
    const [user, ownRooms] = pick([...newRooms]);
    // Adding is listed twice, so it has two chances in five and rooms pile up faster than they are
    // removed.
    const event = pick(['adds a room', 'adds a room', 'removes a room', 'goes offline', 'goes online']);
    history.push(`${user.name} ${event}`);
    if (event === 'adds a room') {
      ownRooms.push(`New room ${step}`);
      user.addRoom(`New room ${step}`);
    }
    // Takes the user's oldest room. With none left, the step changes nothing, though the history
    // still mentions it.
    if (event === 'removes a room' && ownRooms.length > 0) user.removeRoom(ownRooms.shift()!);
    if (event === 'goes offline') user.goOffline();
    if (event === 'goes online') user.goOnline();
    await passTime(pick([40, SECOND, MINUTE]));
  }

  await expectEverywhere({});
  // Both sides are sorted the same way, because only the set of rooms matters here, not their
  // order.
  expect(alice.rooms().toSorted()).toEqual(
    ['Room 1', 'Room 2', 'Room 3', ...[...newRooms.values()].flat()].sort(),
  );
});
