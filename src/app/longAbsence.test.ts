import { beforeEach, expect, it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Alice's app is closed while Bob removes something. Even when everybody else has forgotten the removal, her phone must
 * not bring the record back.
 *
 * Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

/** After 60 days, phones forget a removal. The cloud forgets it when one of them next saves the home. */
async function letPhonesAndCloudForgetRemovals() {
  await closeAllAppsFor70Days();
  await bob.openApp();
  bob.renameGroup('Group 1', 'Sofa'); // With any change, his phone saves the whole home.
  await letPhonesSync();
}

it('Alice’s phone does not bring back a room that Bob removed 70 days ago', async () => {
  alice.addRoom('Attic');
  await letPhonesSync();
  alice.closeApp();
  bob.removeRoom('Attic');
  await letPhonesSync();

  await letPhonesAndCloudForgetRemovals();
  await alice.openApp();

  await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

it('Alice’s phone does not bring back a removed room if it gets another change before the home', async () => {
  alice.renameRoom('Room 2', 'Attic');
  await letPhonesSync();
  alice.closeApp();
  bob.removeRoom('Attic');
  await letPhonesSync();

  await letPhonesAndCloudForgetRemovals();
  const responseWithHome = await openAlicesAppAndHoldResponse();
  bob.renameRoom('Room 3', 'Bath');
  await passTime(SECOND);
  expect(alice.rooms()).toContain('Bath');
  await responseWithHome.arrive();

  await expectEverywhere({ rooms: ['Room 1', 'Bath'] });
});

it('Alice’s phone does not bring back an effect that Bob removed 70 days ago', async () => {
  await untilDone(alice.createEffect('Fire'));
  await letPhonesSync();
  alice.closeApp();
  await untilDone(bob.removeEffect('Fire'));
  await letPhonesSync();

  await letPhonesAndCloudForgetRemovals();
  await alice.openApp();

  await expectEverywhere({ effects: ['Effect 1', 'Effect 2', 'Effect 3'] });
});

it('Alice’s phone does not bring back a lamp that Bob removed 70 days ago', async () => {
  alice.receiveReport('Lamp 3'); // changes what her phone has stored of the lamp
  alice.closeApp();
  bob.removeDevice('Lamp 3');
  await letPhonesSync();

  await letPhonesAndCloudForgetRemovals();
  await alice.openApp();

  await expectEverywhere({ devices: ['Lamp 1', 'Lamp 2'] });
});

it('a removal that the cloud has refused still reaches it 70 days later', async () => {
  alice.blockSaves();
  alice.removeRoom('Room 2');
  await passTime(MINUTE);
  await closeAllAppsFor70Days();

  await alice.openApp();
  alice.blockSaves(); // again, because the restarted app has a new connection to the cloud
  await passTime(MINUTE);
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

/** Opens Alice's app, which requests the home. The cloud's response doesn't arrive yet. */
async function openAlicesAppAndHoldResponse() {
  const [response] = await Promise.all([alice.holdNext('response with the home'), alice.openApp()]);
  return response;
}

async function closeAllAppsFor70Days(): Promise<void> {
  for (const user of [alice, bob, carol]) if (user.phone.isOpen) user.closeApp();
  await passTime(70 * DAY);
}
