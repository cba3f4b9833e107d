import { beforeEach, it } from 'vitest';
import { HOUR, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  expectEverywhere,
  expectInCloud,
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

it('a lamp that two users move to different rooms is only in one of them', async () => {
  alice.moveToRoom('Lamp 1', 'Room 2');
  bob.moveToRoom('Lamp 1', 'Room 3');
  await letPhonesSync();

  alice.takeOutOfRoom('Lamp 1');

  // If the lamp had been in two rooms, it would still be in one of them.
  await expectEverywhere({
    rooms: [
      { name: 'Room 1', devices: [] },
      { name: 'Room 2', devices: ['Lamp 2'] },
      { name: 'Room 3', devices: ['Lamp 3'] },
    ],
  });
});

it('a timer that is started again keeps running, although other phones save its end', async () => {
  bob.startTimer('Timer 1', 20 * SECOND);
  await passTime(20 * SECOND);

  bob.loseChannel(); // so that the other phones don't know that he starts the timer again
  bob.startTimer('Timer 1', 2 * HOUR);
  const bobsSave = await bob.holdNext('save');
  await passTime(3 * SECOND);
  expectInCloud({ runningTimers: [] }); // Other phones have saved the end of the first run.
  await bobsSave.arrive();

  await expectEverywhere({ runningTimers: ['Timer 1'] });
});
