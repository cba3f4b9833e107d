import { beforeEach, describe, expect, it } from 'vitest';
import {
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

// Phones are notified of each other's changes on a live channel. Without it, they can still read and save the home.

const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);

describe('a phone that has missed a change while its live channel was closed', () => {
  let phoneThatMissedCellar: Phone;
  beforeEach(async () => {
    const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
    await untilSynced(phone, otherPhone); // after that, phones only read the home for a reason
    phone.closeChannel();
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    await pause(); // in case the phone is notified
    expect(phone.rooms()).not.toContain('Cellar');
    phoneThatMissedCellar = phone;
  });

  it('shows the change as soon as the channel is open again', async () => {
    phoneThatMissedCellar.openChannel();

    await expect.poll(phoneThatMissedCellar.rooms).toContain('Cellar');
  });

  it('shows the change when the user pulls to refresh', async () => {
    phoneThatMissedCellar.store.dispatch(phoneThatMissedCellar.syncDevicesRoomsSignal());

    await expect.poll(phoneThatMissedCellar.rooms).toContain('Cellar');
  });
});

describe('other phones keep what a phone has saved without a live channel', () => {
  let phoneWithoutChannel: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [phoneWithoutChannel, otherPhone] = await startTwoPhones();
    phoneWithoutChannel.closeChannel();
  });

  it('when they save a room', async () => {
    phoneWithoutChannel.addRoom('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');

    otherPhone.addRoom('Cellar');

    await expect.poll(roomsInCloud).toEqual(atticAndCellar);
    await expect.poll(otherPhone.rooms).toEqual(atticAndCellar);
  });

  it('when they save an automation', async () => {
    await phoneWithoutChannel.addAutomation('Morning');
    await phoneWithoutChannel.closeApp(); // so that it can't save its automation again if the other phone deletes it
    expect(otherPhone.automations()).toEqual([]);

    await otherPhone.addAutomation('Evening');

    expect(settingsInCloud().automations.map(({ name }) => name)).toEqual(['Morning', 'Evening']);
    expect(otherPhone.automations()).toEqual(['Morning', 'Evening']);
  });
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

  await expect.poll(phone.rooms).toEqual(atticAndCellar);
  await expect.poll(otherPhone.rooms).toEqual(atticAndCellar);
  await expect.poll(roomsInCloud).toEqual(atticAndCellar);
});

it('phones open new live channels if the cloud has closed the old ones', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  cloud.io.disconnectSockets();
  await expect.poll(() => phone.socket.connected).toBe(false);

  await expect.poll(() => phone.socket.connected).toBe(true);
  await expect.poll(() => otherPhone.socket.connected).toBe(true);
  await pause(); // until both channels are registered
  phone.addRoom('Attic');

  await expect.poll(otherPhone.rooms).toContain('Attic');
});
