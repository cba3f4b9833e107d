import { beforeEach, describe, expect, it } from 'vitest';
import {
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  startTwoPhones,
  startWithoutChannel,
  untilSynced,
} from './testing/phonesOfOneCloud';

// Phones notify each other of changes on a live channel. Without it, they can still read and save the home.

const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);

describe.each([
  [
    'has not noticed that its live channel is dead',
    {
      async startPhones() {
        const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
        phone.loseChannelUnnoticed();
        return { phone, otherPhone };
      },
      openChannel: (phone: Phone) => phone.noticeLostChannel(),
    },
  ],
  [
    'gets no live channel from the cloud',
    {
      async startPhones() {
        const otherPhone = await startPhone(shortTimeouts);
        await otherPhone.untilRead();
        cloud.io.engine.opts.allowRequest = (_request, answer) => answer('No channel from here', false);
        const phone = await startWithoutChannel(shortTimeouts);
        await phone.logIn(cloud.demoAccount);
        return { phone, otherPhone };
      },
      openChannel() {
        cloud.io.engine.opts.allowRequest = undefined; // The phone soon tries again.
      },
    },
  ],
])('a phone that %s', (_, { startPhones, openChannel }) => {
  let phone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    ({ phone, otherPhone } = await startPhones());
  });

  it('keeps its new room when the other phone creates one later', async () => {
    await createAndSaveRoom(phone, 'Attic');
    await createAndSaveRoom(otherPhone, 'Cellar');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    await openChannel(phone);

    await expect.poll(phone.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('keeps the other phone’s new room when it creates one later', async () => {
    await createAndSaveRoom(otherPhone, 'Cellar');
    await createAndSaveRoom(phone, 'Attic');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    await openChannel(phone);

    await expect.poll(phone.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('shows the other phone its new room once it has a channel', async () => {
    await createAndSaveRoom(phone, 'Attic');

    await openChannel(phone);

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });

  /** Creates a room, and waits until the cloud has saved it and the phone has nothing more to send. */
  async function createAndSaveRoom(creator: Phone, name: string): Promise<void> {
    creator.addRoom(name);
    await expect.poll(roomsInCloud).toContain(name);
    await untilSynced(creator);
  }
});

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

it('a phone whose live channel has died opens a new one when it changes its network', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.loseChannelUnnoticed();

  phone.phone.setNetwork({ type: 'cellular' });
  otherPhone.addRoom('Attic');

  // Otherwise, the phone would notice the dead channel only after 45 seconds.
  await expect.poll(phone.rooms, { timeout: 30_000 }).toContain('Attic');
});
