import { beforeEach, expect, it } from 'vitest';
import { effectActions } from '#/devices/effects/effectsSlice';
import { createEffect } from './testing/newRecords';
import {
  cloud,
  roomsInCloud,
  shortTimeouts,
  startHome,
  startLoggedOutPhone,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesAtHome';

// Phones notify each other of changes on a live channel. `missedNotifications.test.ts` tests what they do without it.
beforeEach(startHome);

it('a phone that gets no live channel saves its changes, and notifies others once it has one', async () => {
  const otherPhone = await startPhone(shortTimeouts);
  await untilSynced(otherPhone); // so that it only reads the cloud again when it is notified
  cloud.io.engine.opts.allowRequest = (_request, answer) => answer('No channel from here', false);
  const phone = await startLoggedOutPhone(shortTimeouts);
  await phone.logIn(cloud.demoAccount);
  phone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  expect(otherPhone.rooms()).not.toContain('Attic');

  cloud.io.engine.opts.allowRequest = undefined; // The phone soon tries again.

  await expect.poll(otherPhone.rooms).toContain('Attic');
});

// When a scene is started, the phone stores the time at which the scene will end.
it('other phones are notified when a scene is started', async () => {
  cloud.storedAccount.effects = [createEffect(250, 'Guests')];
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  await untilSynced(phone, otherPhone);

  phone.dispatch(effectActions.updateEffect({ id: 250, running_until: 1 }));

  await expect.poll(() => otherPhone.effect('Guests')).toMatchObject({ running_until: 1 });
});

it('phones open new live channels if the cloud has closed the old ones', async () => {
  const [phone, otherPhone] = await startTwoPhones();

  cloud.io.disconnectSockets();
  await expect.poll(() => phone.socket.connected).toBe(false);

  await phone.untilRegistered();
  await otherPhone.untilRegistered();
  phone.addRoom('Attic');
  await expect.poll(otherPhone.rooms).toContain('Attic');
});

it('a phone that has lost its connection opens a new live channel when it is online again', async () => {
  const phone = await startPhone();
  await phone.goOffline();

  phone.goOnline();

  await phone.untilRegistered();
});

it('a phone whose live channel has died opens a new one when it changes its network', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.loseChannelUnnoticed();

  phone.setNetwork({ type: 'cellular' });
  otherPhone.addRoom('Attic');

  // Otherwise, the phone would notice the dead channel only after 45 seconds.
  await expect.poll(phone.rooms, { timeout: 30_000 }).toContain('Attic');
});

it('a phone misses no changes while its new live channel is being registered', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.closeChannel();
  phone.addRoom('Attic');
  await untilSynced(phone); // after that, the phone only reads the home for a reason
  expect(roomsInCloud()).toContain('Attic');

  // The phone opens a channel and reads the home. The cloud only notifies it once the channel is registered.
  cloud.faults.add({ what: 'register', delay: 600, times: 1 });
  cloud.journal.clear();
  phone.openChannel();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');
  otherPhone.addRoom('Cellar');

  const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);
  await expect.poll(phone.rooms).toEqual(atticAndCellar);
  await expect.poll(otherPhone.rooms).toEqual(atticAndCellar);
  await expect.poll(roomsInCloud).toEqual(atticAndCellar);
});

it('a customer id that is a number is sent back unchanged when the phone registers for changes', async () => {
  Object.assign(cloud.storedAccount, { smoId: 4711 });
  const phone = await startLoggedOutPhone();

  await phone.logIn(cloud.demoAccount);

  await expect.poll(() => cloud.journal.list('register').at(-1)?.body).toBe(4711);
});
