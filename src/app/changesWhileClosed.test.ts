import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';
import { homeOnPhone } from './testing/wholeHome';

// Alice changes something and closes her app. While it is closed, Bob changes the same thing. They share a home in which
// each list has three records, such as 'Lamp 1' to 'Lamp 3'.
beforeEach(() => startSharedHome());

describe.each([
  ['before she closes her app', { isLate: false }],
  ['only when she reopens her app, although Bob’s phone already has it', { isLate: true }],
])('Bob’s change wins over an earlier one by Alice that the cloud gets %s:', (_, { isLate }) => {
  beforeEach(() => {
    if (isLate) alice.loseSaves();
  });

  it.each([
    { alicesHour: 23, bobsHour: 21 },
    { alicesHour: 21, bobsHour: 23 },
    { alicesHour: 23, bobsHour: 6 }, // as it was before Alice's change
  ])('Alice moved a routine to $alicesHour:00, and Bob moves it to $bobsHour:00', async (hours) => {
    alice.changeRoutine('Routine 1', { hour: hours.alicesHour });
    await aliceClosesApp();

    bob.changeRoutine('Routine 1', { hour: hours.bobsHour });
    await aliceReopensApp();

    await expectEverywhere({
      routines: [{ name: 'Routine 1', hour: hours.bobsHour }, 'Routine 2', 'Routine 3'],
    });
  });

  it('Alice renamed two rooms, and Bob renames them again', async () => {
    alice.renameRoom('Room 1', 'Hall');
    alice.renameRoom('Room 2', 'Hobby room');
    await aliceClosesApp();

    bob.renameRoom('Hall', 'Bath'); // The latest names win, wherever they are in the alphabet.
    bob.renameRoom('Hobby room', 'Office');
    await aliceReopensApp();

    await expectEverywhere({ rooms: ['Bath', 'Office', 'Room 3'] });
  });

  it('Alice removed a routine, and Bob creates one with the same id', async () => {
    alice.removeRoutine('Routine 1');
    await aliceClosesApp();

    bob.addRoutine('Party', { id: 201 }); // the id of 'Routine 1'
    await aliceReopensApp();

    await expectEverywhere({ routines: [{ name: 'Party', id: 201 }, 'Routine 2', 'Routine 3'] });
  });

  it('Alice removed a lamp, and Bob sets it up again, which gives it a new key', async () => {
    const newKey = 'f'.repeat(32);
    alice.removeDevice('Lamp 1');
    await aliceClosesApp();

    bob.setUpLamp('Lamp 1', { aesKey: newKey });
    await aliceReopensApp();

    await expectEverywhere({ devices: ['Lamp 2', 'Lamp 3', { name: 'Lamp 1', aesKey: newKey }] });
  });
});

describe('Bob can remove what Alice created before she closed her app:', () => {
  it('a routine', async () => {
    alice.addRoutine('Party');
    await aliceClosesApp();

    bob.removeRoutine('Party');
    await aliceReopensApp();

    await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Routine 3'] });
  });

  it('a timer', async () => {
    alice.addTimer('Tea');
    await aliceClosesApp();

    bob.removeTimer('Tea');
    await aliceReopensApp();

    await expectEverywhere({ timers: ['Timer 1', 'Timer 2', 'Timer 3'] });
  });
});

it.each([
  ['stores when something was changed', { dropsTimes: false }],
  ['does not store when something was changed', { dropsTimes: true }],
])('a phone that was off does not bring removed lamps back if the cloud %s', async (_, { dropsTimes }) => {
  if (dropsTimes) cloud.rewrite = ({ settings }) => void delete settings.configuration.times;
  await saveFirstTimes();

  alice.closeApp();
  bob.removeDevice('Lamp 1');
  bob.removeDevice('Lamp 2');
  bob.removeDevice('Lamp 3');
  await letPhonesSync();
  for (const user of [bob, carol]) user.closeApp(); // so that their phones can't notify Alice's

  await alice.reopenApp();
  await passTime(3 * MINUTE); // Her phone waits for two minutes, in case the next response has the lamps again.
  alice.renameRoom('Room 1', 'Hall'); // Any change makes her phone save everything that it has of the home.
  await letPhonesSync();

  await expectEverywhere({ devices: [] });
});

/**
 * Closes Alice's app five seconds after her last change. By then, Bob's phone has received the change. If it gets lost
 * on its way to the cloud, Bob's phone would save it for her, but only later.
 */
async function aliceClosesApp(): Promise<void> {
  await passTime(5 * SECOND);
  expect(homeOnPhone(bob.getState())).toEqual(homeOnPhone(alice.getState()));
  alice.closeApp();
}

/**
 * Opens Alice's app again once the cloud has received Bob's changes. If the cloud hasn't received everything that Alice
 * has changed, her phone now saves it.
 */
async function aliceReopensApp(): Promise<void> {
  await letPhonesSync();
  alice.allowSaves();
  await alice.reopenApp();
}
