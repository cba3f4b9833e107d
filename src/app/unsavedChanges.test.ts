/*
 * Takes three phones and their cloud through lost connections and refused uploads, then checks
 * that all of them agree in the end. Changes are made while a phone is offline or blocked, virtual
 * time passes to put them in order, and the phones come back. Names and rooms go to the latest
 * change, a removed group beats a later rename, and new records from several phones are kept side
 * by side.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Users change the home while their phones can't reach the cloud, or while the cloud refuses what they save.
beforeEach(() => startSharedHome());

it('changes that were made offline are uploaded, even after a restart of the app', async () => {
  alice.goOffline();
  alice.addRoom('Attic');
  alice.removeRoom('Room 1');
  bob.addRoom('Cellar');
  await letPhonesSync();
  // Alice's two changes are still only on her phone, so Room 1 is there and Attic is not.
  expectInCloud({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Cellar'] });

  alice.closeApp();
  alice.goOnline();
  await alice.reopenApp();

  // Cellar stands before Attic, as it was already in the cloud when Alice's phone uploaded her
  // room.
  await expectInTheEnd({ rooms: ['Room 2', 'Room 3', 'Cellar', 'Attic'] });
});

it('a phone that was offline drops a room that another phone has removed in the meantime', async () => {
  alice.addRoom('Attic');
  // Attic must reach the cloud first. A room that was never uploaded would count as new and be
  // kept, as in the first test.
  await letPhonesSync();
  alice.goOffline();
  bob.removeRoom('Attic');
  await letPhonesSync();
  // Shows that Alice's phone really missed the removal; otherwise the test would prove nothing
  // about coming back online.
  expect(alice.rooms()).toContain('Attic');

  alice.goOnline();

  await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

describe('if three users change the home offline,', () => {
  beforeEach(() => {
    for (const user of [alice, bob, carol]) user.goOffline();
  });

  function letAllGoOnline(): void {
    cloud.getRequestDelay = () => SECOND * Math.random(); // so that requests overtake each other
    for (const user of [alice, bob, carol]) user.goOnline();
  }

  it('the latest name of a room wins', async () => {
    alice.renameRoom('Room 1', 'Hall');
    // Bob's change is dated a second after Alice's, so Bath has to win whichever request arrives
    // first.
    await passTime(SECOND);
    bob.renameRoom('Room 1', 'Bath');

    letAllGoOnline();

    await expectInTheEnd({ rooms: ['Bath', 'Room 2', 'Room 3'] });
  });

  it('a lamp is only in the room that was chosen last', async () => {
    alice.moveToRoom('Lamp 1', 'Room 2');
    await passTime(SECOND);
    carol.addRoom('Cellar');
    // The target room exists only on Carol's phone, so the move has to be merged together with the
    // new room, and Lamp 1 must vanish from Rooms 1 and 2.
    carol.moveToRoom('Lamp 1', 'Cellar');

    letAllGoOnline();

    await expectInTheEnd({
      rooms: [
        { name: 'Room 1', devices: [] },
        { name: 'Room 2', devices: ['Lamp 2'] },
        { name: 'Room 3', devices: ['Lamp 3'] },
        { name: 'Cellar', devices: ['Lamp 1'] },
      ],
    });
  });

  it('a removed group stays removed, even if another user renames it later', async () => {
    alice.removeGroup('Group 2');
    await passTime(SECOND);
    // Bob can still rename the group because his offline phone hasn't heard of the removal.
    bob.changeGroup('Group 2', { name: 'Shelf' });

    letAllGoOnline();

    await expectInTheEnd({ deviceGroups: ['Group 1', 'Group 3'] });
  });

  it('a routine gets the new name from one phone, and the new hour from another', async () => {
    alice.changeRoutine('Routine 2', { name: 'Dawn' });
    await passTime(SECOND);
    // The later change of the hour must not bring back the old name, which Carol's phone still
    // has.
    carol.changeRoutine('Routine 2', { hour: 5 });

    letAllGoOnline();

    await expectInTheEnd({ routines: ['Routine 1', { name: 'Dawn', hour: 5 }, 'Routine 3'] });
  });

  // Offline phones choose random numbers for new timers, so two phones can choose the same one.
  it('of two new timers with the same number, the one that is saved first keeps it', async () => {
    alice.addTimer('Tea', { id: 4 });
    await passTime(SECOND);
    bob.addTimer('Eggs', { id: 4 });

    // The phones return one after the other instead of by letAllGoOnline, whose random delays
    // would leave open which timer gets number 4.
    alice.goOnline();
    await alice.untilSaved();
    bob.goOnline();

    await expectInTheEnd({
      timers: ['Timer 1', 'Timer 2', 'Timer 3', { name: 'Tea', id: 4 }, { name: 'Eggs', id: 5 }],
    });
  });

  it('all new records are kept, and all removed ones disappear', async () => {
    alice.removeRoutine('Routine 1');
    alice.addTimer('Tea', { id: 10 }); // Timers are in the order of their numbers, which would be random here.
    bob.removeTimer('Timer 1');
    bob.addRoutine('Party');
    bob.addTimer('Eggs', { id: 11 });
    carol.removeRoom('Room 3');
    carol.removeDevice('Lamp 3'); // also removes "Routine 3" and "Timer 3", which have no other lamp

    letAllGoOnline();

    await expectInTheEnd({
      rooms: ['Room 1', 'Room 2'],
      devices: ['Lamp 1', 'Lamp 2'],
      routines: ['Routine 2', 'Party'],
      timers: ['Timer 2', 'Tea', 'Eggs'],
    });
  });
});

it('refused changes are saved as soon as the cloud accepts them', async () => {
  alice.blockSaves();
  alice.changeRoutine('Routine 1', { isEnabled: false });
  alice.removeRoutine('Routine 2');
  await passTime(2 * MINUTE);

  alice.allowSaves();

  await expectInTheEnd({
    routines: [
      { name: 'Routine 1', isEnabled: false },
      { name: 'Routine 3', isEnabled: true },
    ],
  });
});

// Automations and effects are saved separately from the rest of the home. A phone shows a change only once the cloud has
// saved it. Otherwise, the user sees an error.
it.each([
  ['changes of automations and effects', { startRefusing: refuseAutomationsAndEffects }],
  ['everything from Alice’s phone', { startRefusing: () => alice.setConditions({ refusal: 503 }) }],
])('nothing disappears from any phone if the cloud refuses %s', async (_, { startRefusing }) => {
  startRefusing();

  await expect(untilDone(alice.removeAutomation('Automation 1'))).rejects.toThrow('Request failed');
  // The catch makes a rejection count as false, so both ways of reporting a refusal pass.
  const isEffectRemoved = alice.removeEffect('Effect 1').catch(() => false);
  expect(await untilDone(isEffectRemoved)).toBe(false);
  await letPhonesSync();

  const automations = ['Automation 1', 'Automation 2', 'Automation 3'];
  const effects = ['Effect 1', 'Effect 2', 'Effect 3'];
  for (const user of [alice, bob, carol]) {
    expect(user.automations(), `automations on ${user.name}’s phone`).toEqual(automations);
    expect(user.effects(), `effects on ${user.name}’s phone`).toEqual(effects);
  }
  await expectInTheEnd({ automations, effects });
});

/**
 * Must stay a function declaration: the table above refers to it while the module loads, before
 * this line would have set a constant.
 */
function refuseAutomationsAndEffects(): void {
  for (const what of ['POST /automation-service', 'POST /effects*', 'DELETE /effects'])
    cloud.faults.add({ what, status: 400 });
}
