import { beforeEach, describe, it } from 'vitest';
import { aliceClosesApp, aliceReopensApp } from './testing/virtualHome/closedApp';
import { alice, bob, expectEverywhere, startSharedHome } from './testing/virtualHome/virtualUsers';

beforeEach(startSharedHome); // Alice and Bob share a home with three routines, lamps and timers.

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
    { alicesHour: 23, bobsHour: 7 }, // as it was before Alice's change
  ])('Alice moved a routine to $alicesHour:00, and Bob moves it to $bobsHour:00', async (hours) => {
    alice.changeRoutine('Routine 1', { hour: hours.alicesHour });
    await aliceClosesApp();

    bob.changeRoutine('Routine 1', { hour: hours.bobsHour });
    await aliceReopensApp();

    await expectEverywhere({
      routines: [{ name: 'Routine 1', hour: hours.bobsHour }, 'Routine 2', 'Routine 3'],
    });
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

    await expectEverywhere({ devices: [{ name: 'Lamp 1', aesKey: newKey }, 'Lamp 2', 'Lamp 3'] });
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
