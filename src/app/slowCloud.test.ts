import { beforeEach, describe, expect, it } from 'vitest';
import { appActions } from '#/core/appSlice';
import { sleep } from '#/core/time';
import { interceptRequests } from './testing/virtualHome/interceptRequests';
import { passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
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

/*
 * Messages between phones and the cloud can take seconds. In the meantime, other phones change the home. A phone always
 * saves the whole home, so a late save can undo what others have changed.
 */
beforeEach(() => startSharedHome());

/** For 5 seconds after a change, phones expect that the cloud may still respond with the home as it was before. */
const UNTIL_NO_OLD_RESPONSE_IS_EXPECTED = 6 * SECOND;

it('a change that a late save has undone is saved again by another phone', async () => {
  bob.moveToRoom('Lamp 1', 'Room 2');
  const bobsSave = await bob.holdNext('save'); // contains the whole home, with Routine 1 switched on

  alice.changeRoutine('Routine 1', { isEnabled: false });
  await alice.untilSaved();
  alice.closeApp();
  await bobsSave.arrive(); // switches Routine 1 on again
  expectInCloud({ routines: [{ name: 'Routine 1', isEnabled: true }, 'Routine 2', 'Routine 3'] });

  await letPhonesSync();
  expectInCloud({ routines: [{ name: 'Routine 1', isEnabled: false }, 'Routine 2', 'Routine 3'] });
});

it('Alice’s phone saves her new room again after a late save has removed it', async () => {
  carol.closeApp(); // so that her phone can't save the attic
  bob.renameRoom('Room 1', 'Hall');
  const lateSave = await bob.holdNext('save');
  alice.addRoom('Attic');
  await alice.untilSaved();
  await lateSave.arrive();
  expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
  bob.closeApp();

  alice.blockSaves();
  await passTime(30 * SECOND);
  alice.allowSaves();

  await expectInTheEnd({ rooms: ['Hall', 'Room 2', 'Room 3', 'Attic'] });
});

// Automations are saved separately from the rest of the home. A phone shows a change only once the cloud has saved it.
it('an automation’s new name appears on all phones, even if it is saved after Alice has seen an error', async () => {
  cloud.faults.add({ what: 'POST /automation-service', delay: 14 * SECOND });

  const renaming = untilDone(alice.changeAutomation('Automation 1', { name: 'Evening' }));
  await expect(renaming).rejects.toThrow('timeout of 11000 ms exceeded');
  await letPhonesSync();

  expectInCloud({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
  for (const user of [alice, bob, carol])
    expect(user.automations(), user.name).toEqual(['Evening', 'Automation 2', 'Automation 3']);
});

describe('while the cloud sends Alice’s phone the home as it was 4.5 seconds ago', () => {
  beforeEach(() => alice.setConditions({ responseAge: 4.5 * SECOND }));

  it('a routine that Alice has just created stays on her phone', async () => {
    alice.addRoutine('Party');
    await alice.untilSaved();

    await untilDone(alice.readHome()); // The response lacks the new routine.

    expect(alice.routines()).toEqual(['Routine 1', 'Routine 2', 'Routine 3', 'Party']);
  });

  it('Alice can switch off a routine that Bob has just created', async () => {
    bob.addRoutine('Party');
    await passTime(SECOND); // Alice's phone gets the routine from Bob's

    alice.changeRoutine('Party', { isEnabled: false });

    await expectInTheEnd({
      routines: [
        { name: 'Routine 1', isEnabled: true },
        { name: 'Routine 2', isEnabled: true },
        { name: 'Routine 3', isEnabled: true },
        { name: 'Party', isEnabled: false },
      ],
    });
  });

  it('Alice’s changes do not undo the link to a voice assistant that Bob has just created', async () => {
    bob.dispatch(appActions.setIsAlexaLinked(true));
    await bob.untilSaved();

    alice.renameRoom('Room 1', 'Hall');

    await expectInTheEnd();
    expect(cloud.storedAccount.settings.configuration.isAlexaLinked).toBe(true);
  });
});

it('a change to a removed routine does not end up in a new routine with the same number', async () => {
  const { id } = bob.routine('Routine 1');
  alice.closeApp();
  bob.removeRoutine('Routine 1');
  await letPhonesSync();
  bob.addRoutine('Party', { id });
  await letPhonesSync();

  alice.setConditions({ readDelay: 2 * SECOND });
  await alice.reopenApp();
  alice.changeRoutine('Routine 1', { hour: 5 }); // Alice still sees it until the cloud has responded

  await expectInTheEnd({
    routines: [
      { name: 'Party', hour: 6 },
      { name: 'Routine 2', hour: 6 },
      { name: 'Routine 3', hour: 6 },
    ],
  });
});

it('a phone reads the home again if something changes while an older response is on its way', async () => {
  // The cloud sends the home to Alice's phone, with the name "Room 1". The response is slow.
  void alice.readHome();
  const oldHome = await alice.holdNext('response with the home');
  await passTime(UNTIL_NO_OLD_RESPONSE_IS_EXPECTED);

  // Bob renames the room. Alice's phone doesn't receive the new name, but only learns that it may have missed changes.
  bob.loseChannelUnnoticed();
  bob.renameRoom('Room 1', 'Hall');
  await bob.untilSaved();
  bob.openChannel();
  await passTime(SECOND);

  await oldHome.arrive();
  expect(alice.rooms()).toEqual(['Room 1', 'Room 2', 'Room 3']);

  await letPhonesSync();
  expect(alice.rooms()).toEqual(['Hall', 'Room 2', 'Room 3']);
});

// The cloud sends effects in one response, and the times of their changes in another, which can be older.
it('an effect keeps its new name if Alice’s phone receives this name with an outdated time', async () => {
  await untilDone(bob.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  await logInToReceiveOldTimesAndNewEffects();
  await untilDone(bob.changeEffect('Fire', { label: 'Water' }));
  for (const user of [bob, carol]) user.closeApp(); // so that only Alice's phone could undo the new name
  await letPhonesSync();

  expectInCloud({ effects: ['Water', 'Effect 2', 'Effect 3'] });

  /** In eight seconds, Alice's phone will receive the times as they are now, but the effects as they are then. */
  async function logInToReceiveOldTimesAndNewEffects() {
    const endDelay = interceptRequests(cloud, async ({ user, url, proceed }) => {
      if (user !== 'Alice') return proceed();
      if (url.endsWith('/effects')) return sleep(8 * SECOND).then(proceed);
      const responseWithTimes = await proceed();
      await sleep(8 * SECOND);
      return responseWithTimes;
    });
    alice.logOut();
    alice.logIn();
    alice.loseChannelUnnoticed(); // so that the phone only knows what the cloud responds
    await passTime(SECOND);
    endDelay(); // only for later requests
  }
});
