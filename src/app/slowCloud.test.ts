import { beforeEach, describe, expect, it, vi } from 'vitest';
import { changeResponses } from './testing/virtualHome/interceptRequests';
import { passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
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

/*
 * Messages between phones and the cloud can take seconds. In the meantime, other phones change the home. A phone always
 * saves the whole home, so a late save can undo what others have changed.
 *
 * Time only passes while a test waits. So `holdNext` also catches the message that the line before it causes.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

/** After a change, phones expect outdated responses from the cloud for up to 5 seconds. */
const UNTIL_RESPONSES_ARE_CURRENT = 6 * SECOND;

it('a change that a late save has undone is saved again by another phone', async () => {
  bob.moveToRoom('Lamp 1', 'Room 2');
  const bobsSave = await bob.holdNext('save'); // still has Routine 1 as it is now

  alice.changeRoutine('Routine 1', { isEnabled: false });
  await alice.untilSaved();
  alice.closeApp();
  await bobsSave.arrive(); // undoes Alice's change
  expectInCloud({ routines: [{ name: 'Routine 1', isEnabled: true }, 'Routine 2', 'Routine 3'] });

  await letPhonesSync();
  expectInCloud({ routines: [{ name: 'Routine 1', isEnabled: false }, 'Routine 2', 'Routine 3'] });
});

describe('while the cloud sends Alice’s phone the home as it was 4.5 seconds ago', () => {
  beforeEach(() => alice.setConditions({ responseAge: 4.5 * SECOND }));

  it('Alice can switch off a routine that Bob has just created', async () => {
    bob.addRoutine('Party');
    await passTime(SECOND); // Alice's phone gets the routine from Bob's

    alice.changeRoutine('Party', { isEnabled: false });

    await expectEverywhere({
      routines: [
        { name: 'Routine 1', isEnabled: true },
        { name: 'Routine 2', isEnabled: true },
        { name: 'Routine 3', isEnabled: true },
        { name: 'Party', isEnabled: false },
      ],
    });
  });

  it('Alice’s changes do not undo the link to a voice assistant that Bob has just created', async () => {
    bob.linkVoiceAssistant();
    await bob.untilSaved();

    alice.renameRoom('Room 1', 'Hall');

    await expectEverywhere({ settings: [{ isAlexaLinked: true }] });
  });
});

it('a change to a removed routine does not end up in a new routine with the same number', async () => {
  const NUMBER_OF_ROUTINE_1 = 201;
  alice.closeApp();
  bob.removeRoutine('Routine 1');
  await letPhonesSync();
  bob.addRoutine('Party', { id: NUMBER_OF_ROUTINE_1 });
  await letPhonesSync();

  alice.setConditions({ readDelay: 2 * SECOND });
  await alice.openApp();
  alice.changeRoutine('Routine 1', { hour: 5 }); // Alice still sees it until the cloud has responded

  await expectEverywhere({
    routines: [
      { name: 'Party', hour: 7 },
      { name: 'Routine 2', hour: 7 },
      { name: 'Routine 3', hour: 7 },
    ],
  });
});

it('a phone reads the home again if something changes while an older response is on its way', async () => {
  void alice.readHome();
  const oldHome = await alice.holdNext('response with the home');
  await passTime(UNTIL_RESPONSES_ARE_CURRENT);

  bob.loseChannel(); // so Alice's phone doesn't receive the change itself
  bob.renameRoom('Room 1', 'Hall');
  await bob.untilSaved();
  bob.reconnect(); // tells the other phones that they may have missed changes
  await passTime(SECOND);
  await oldHome.arrive();
  expect(alice.rooms()).toEqual(['Room 1', 'Room 2', 'Room 3']);

  await letPhonesSync();
  expect(alice.rooms()).toEqual(['Hall', 'Room 2', 'Room 3']);
});

it('a login does not undo the new name of an effect that arrives before the time of the renaming', async () => {
  await untilDone(bob.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  const responses = await logInAgainAndHoldResponses();
  await untilDone(bob.changeEffect('Fire', { label: 'Water' }));
  closeOtherApps(); // so only Alice's phone could undo the new name
  await passTime(UNTIL_RESPONSES_ARE_CURRENT);
  await responses.arrive(); // the new name "Water", but with the time at which the effect became "Fire"
  await letPhonesSync();

  expectInCloud({ effects: ['Water', 'Effect 2', 'Effect 3'] });

  /** After a login, a phone reads the home, which has the times of all changes, and the effects with their names. */
  async function logInAgainAndHoldResponses() {
    alice.logOut();
    alice.logIn();
    alice.loseChannel(); // so that the phone only knows what the cloud responds
    const [oldHome, requestForEffects] = await Promise.all([
      alice.holdNext('response with the home'), // has the times as they are now
      alice.holdNext('request for the effects'), // gets the names as they are when it arrives
    ]);
    return { arrive: () => Promise.all([oldHome.arrive(), requestForEffects.arrive()]) };
  }

  function closeOtherApps(): void {
    bob.closeApp();
    carol.closeApp();
  }
});

it('a change that is still being saved when another user logs in does not reach that user’s phones', async () => {
  const sentToPhones: unknown[] = [];
  cloud.receive = (_user, _event, payload) => sentToPhones.push(payload);
  alice.removeAutomation('Automation 1').catch(() => {});
  const save = await alice.holdNext('save');

  alice.logOut();
  const { setAccountToken, updateProfile } = alice.phone.accountActions;
  alice.dispatch(setAccountToken('another user'), updateProfile({ smoId: 'another user' }));
  await save.arrive();
  await passTime(10 * SECOND);

  expect(sentToPhones).toEqual([]);
});

it('work that waits for the latest home is done, even if the phone is just repeating a failed read', async () => {
  const repeatedRead = await failToReadHomeAndHoldRepeatedRead();

  const work = vi.fn();
  const { run, homeSync } = alice.phone;
  void run(() => homeSync.untilRead().then(work));
  await repeatedRead.arrive(); // may be older than the work, so the phone must read the home once more
  await letPhonesSync();

  expect(work).toHaveBeenCalled();

  async function failToReadHomeAndHoldRepeatedRead() {
    const restoreResponses = changeResponses(cloud, '/settings', () => 'nonsense');
    await untilDone(alice.readHome());
    restoreResponses();
    return alice.holdNext('response with the home');
  }
});
