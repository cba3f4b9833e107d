import { beforeEach, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { HOUR, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  expectInCloud,
  expectNamesEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Several users change the same thing before their phones know of each other's changes.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('if two users change different fields of an effect, both changes are kept', async () => {
  void alice.changeEffect('Effect 1', { label: 'Fire' });
  void bob.changeEffect('Effect 1', { colors: ['#ffffff'] });

  await expectEverywhere({ effects: [{ label: 'Fire', colors: ['#ffffff'] }, 'Effect 2', 'Effect 3'] });
});

it('two new routines are kept, although both phones give them the next free number', async () => {
  alice.addRoutine('Party');
  bob.addRoutine('Siesta');

  await expectNamesEverywhere('routines', ['Routine 1', 'Routine 2', 'Routine 3', 'Party', 'Siesta']);
});

it('three new effects are kept, even if requests arrive out of order', async () => {
  const random = createRandom(1); // gives the same delays in each run
  cloud.getRequestDelay = () => 5 * SECOND * random();

  void alice.createEffect('Fire');
  void bob.createEffect('Water');
  void carol.createEffect('Wind');
  await passTime(2 * MINUTE);

  await expectNamesEverywhere('effects', ['Effect 1', 'Effect 2', 'Effect 3', 'Fire', 'Water', 'Wind']);
});

it('two new effects are kept, even if both users then close the app', async () => {
  const creation = alice.createEffect('Fire');
  const alicesSave = await alice.holdNext('save'); // contains "Fire" with the next free number

  await untilDone(bob.createEffect('Water')); // gets the same number, because Bob's phone doesn't know "Fire" yet
  bob.closeApp();
  await alicesSave.arrive(); // The number is taken now, so Alice's phone must choose another one.
  await untilDone(creation);
  alice.closeApp();
  await letPhonesSync();

  // Effects are compared in the order of their numbers, so this also shows that Bob's effect has kept its number.
  expectInCloud({ effects: ['Water', 'Fire', 'Effect 1', 'Effect 2', 'Effect 3'] });
});

it('a lamp that two users have moved to different rooms is only in one of them', async () => {
  alice.moveToRoom('Lamp 1', 'Room 2');
  bob.moveToRoom('Lamp 1', 'Room 3');
  await letPhonesSync();

  alice.takeOutOfRoom('Lamp 1'); // If the lamp were in two rooms, it would now still be in the other one.

  await expectEverywhere({
    rooms: [
      { name: 'Room 1', devices: [] },
      { name: 'Room 2', devices: ['Lamp 2'] },
      { name: 'Room 3', devices: ['Lamp 3'] },
    ],
  });
});

it('a timer that is started again keeps running, although other phones record the end of its last run', async () => {
  bob.startTimer('Timer 1', 20 * SECOND);
  await passTime(20 * SECOND);

  // Bob starts the timer again, but the other phones don't know that yet.
  bob.loseChannel();
  bob.startTimer('Timer 1', 2 * HOUR);
  const bobsSave = await bob.holdNext('save');

  await passTime(3 * SECOND);
  expectInCloud({ runningTimers: [] }); // The phones of Alice and Carol have saved the end of the first run.
  await bobsSave.arrive();

  await expectEverywhere({ runningTimers: ['Timer 1'] });
});
