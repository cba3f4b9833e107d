import { expect, it } from 'vitest';
import { sleep } from '#/core/time';
import { changeResponses, interceptRequests } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, carol, cloud, expectEverywhere } from './testing/virtualHome/virtualUsers';

/** How old the data in the cloud's responses is. Phones allow for up to 5 seconds. */
const OUTDATED = 4.5 * SECOND;

it('keeps a change whose phone was closed while another phone’s save was on its way', async () => {
  bob.setConditions({ saveDelay: 3 * SECOND });
  bob.moveToRoom('Lamp 1', 'Room 2');
  await passTime(0.5 * SECOND);

  alice.changeRoutine('Routine 1', { isEnabled: false });
  await passTime(SECOND);
  alice.closeApp();
  await passTime(MINUTE);

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', isEnabled: false },
      { name: 'Routine 2', isEnabled: true },
      { name: 'Routine 3', isEnabled: true },
    ],
  });
});

it('keeps a change of a routine that the cloud’s outdated responses still lack', async () => {
  alice.setConditions({ behind: OUTDATED, readDelay: 0.5 * SECOND });
  bob.setConditions({ behind: 3 * SECOND, readDelay: 0.5 * SECOND });
  bob.addRoutine(204, 'Party');
  await passTime(SECOND);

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

it('keeps a link to a voice assistant that the cloud’s outdated responses still lack', async () => {
  alice.setConditions({ behind: OUTDATED });
  bob.linkVoiceAssistant();
  await passTime(SECOND);

  alice.renameRoom('Room 1', 'Hall');

  await expectEverywhere({ settings: [{ isAlexaLinked: true }] });
});

it('does not apply a change to another routine that has taken over the number', async () => {
  alice.closeApp();
  bob.removeRoutine('Routine 1');
  await passTime(2 * MINUTE);
  bob.addRoutine(201, 'Party');
  await passTime(MINUTE);

  alice.setConditions({ readDelay: 2 * SECOND });
  await alice.openApp();
  await passTime(0.3 * SECOND);
  alice.changeRoutine('Routine 1', { hour: 5 }); // the phone hasn't learned yet that it was replaced

  await expectEverywhere({
    routines: [
      { name: 'Party', hour: 7 },
      { name: 'Routine 2', hour: 7 },
      { name: 'Routine 3', hour: 7 },
    ],
  });
});

it('reads again if it is notified of a change while an older response is still on its way', async () => {
  alice.setConditions({ readDelay: 9 * SECOND, behind: OUTDATED });
  alice.reconnect(); // requests the home
  await passTime(5.5 * SECOND);

  bob.loseChannel();
  bob.renameRoom('Room 1', 'Hall');
  await passTime(0.5 * SECOND);
  bob.reconnect(); // notifies the other phones
  await passTime(2.5 * SECOND);
  alice.setConditions({ readDelay: 0.1 * SECOND }); // for the next request
  await passTime(MINUTE);

  expect(alice.rooms()).toEqual(['Hall', 'Room 2', 'Room 3']);
});

it('keeps the change of an effect while another user logs in', async () => {
  void bob.changeEffect('Effect 1', { label: 'Fire' });
  await passTime(MINUTE);

  // The login reads the home as it was before the next change, and the effects as they are after it.
  interceptRequests(cloud, async ({ user, url, proceed }) => {
    if (user === alice.name && url.endsWith('/effects')) await sleep(5 * SECOND);
    return proceed();
  });
  alice.setConditions({ readDelay: 6.5 * SECOND });
  alice.logOut();
  alice.logIn();
  alice.loseChannel();
  await passTime(0.5 * SECOND);
  alice.setConditions({ readDelay: 1.6 * SECOND });
  void bob.changeEffect('Fire', { label: 'Water' });
  await passTime(2 * SECOND);
  bob.closeApp();
  carol.closeApp();
  await passTime(MINUTE);

  expect(cloud.shared.effects[0]).toMatchObject({ label: 'Water' });
});

it('publishes nothing about a home that is still being saved when another user logs in', async () => {
  const published: unknown[] = [];
  cloud.receive = (_user, _event, payload) => published.push(payload);
  alice.setConditions({ saveDelay: 4 * SECOND });
  alice.removeAutomation('Automation 1').catch(() => {});
  await passTime(SECOND);

  alice.logOut();
  const { setAccountToken, updateProfile } = alice.phone.accountActions;
  alice.dispatch(setAccountToken('another user'), updateProfile({ smoId: 'another user' }));
  await passTime(10 * SECOND);

  expect(published).toEqual([]);
});

it('untilRead also resolves if it is called while the first good response after a failure is on its way', async () => {
  const { run, homeSync } = alice.phone;
  await passTime(MINUTE);
  alice.setConditions({ readDelay: SECOND });
  const restoreResponses = changeResponses(cloud, '/settings', () => 'nonsense');
  run(() => homeSync.run().catch(() => {}));
  await passTime(1.5 * SECOND);
  restoreResponses();
  await passTime(SECOND);

  let isResolved = false;
  void run(() => homeSync.untilRead()).then(() => {
    isResolved = true;
  });
  await passTime(MINUTE);

  expect(isResolved).toBe(true);
});
