import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';
import { homeOnPhone } from './testing/wholeHome';

// Alice closes her app. In the meantime, Bob changes the home.
beforeEach(() => startSharedHome());

describe.each([
  ['before she closes her app', { isLate: false }],
  ['only when she reopens her app, although Bob’s phone already has it', { isLate: true }],
])('Bob’s change wins over an earlier one by Alice that the cloud gets %s:', (_, { isLate }) => {
  beforeEach(() => {
    if (isLate) alice.loseSaves();
  });

  it.each([
    { alicesHour: 21, bobsHour: 23 },
    { alicesHour: 21, bobsHour: 6 }, // as it was before Alice's change
  ])('Alice moved a routine to $alicesHour:00, and Bob moves it to $bobsHour:00', async (hours) => {
    alice.changeRoutine('Routine 1', { hour: hours.alicesHour });
    await aliceClosesApp();

    bob.changeRoutine('Routine 1', { hour: hours.bobsHour });
    await aliceReopensApp();

    await expectInTheEnd({
      routines: [{ name: 'Routine 1', hour: hours.bobsHour }, 'Routine 2', 'Routine 3'],
    });
  });

  it('Alice removed a routine, and Bob creates one with the same id', async () => {
    const { id } = alice.routine('Routine 1');
    alice.removeRoutine('Routine 1');
    await aliceClosesApp();

    bob.addRoutine('Party', { id });
    await aliceReopensApp();

    await expectInTheEnd({ routines: [{ name: 'Party', id }, 'Routine 2', 'Routine 3'] });
  });

  it('Alice removed a lamp, and Bob sets it up again, which gives it a new key', async () => {
    const newKey = 'f'.repeat(32);
    alice.removeDevice('Lamp 1');
    await aliceClosesApp();

    bob.setUpLamp('Lamp 1', { aesKey: newKey });
    await aliceReopensApp();

    await expectInTheEnd({ devices: ['Lamp 2', 'Lamp 3', { name: 'Lamp 1', aesKey: newKey }] });
  });
});

it.each([
  ['a routine', { add: () => alice.addRoutine('Party'), remove: () => bob.removeRoutine('Party') }],
  ['a timer', { add: () => alice.addTimer('Tea'), remove: () => bob.removeTimer('Tea') }],
])('Bob can remove %s that Alice created before she closed her app', async (_, { add, remove }) => {
  add();
  await aliceClosesApp();

  remove();
  await aliceReopensApp();

  await expectInTheEnd({
    routines: ['Routine 1', 'Routine 2', 'Routine 3'],
    timers: ['Timer 1', 'Timer 2', 'Timer 3'],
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

  await expectInTheEnd({ devices: [] });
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
