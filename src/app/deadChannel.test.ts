import { beforeEach, describe, expect, it } from 'vitest';
import {
  acceptChannels,
  type Phone,
  roomsInCloud,
  shortTimeouts,
  startPhone,
  startPhoneWithoutChannel,
  untilSynced,
} from './testing/phonesOfOneCloud';

/*
 * Phones notify each other of changes on a live channel. Without it, they can still read and save the home. A phone
 * reconnects automatically once it has noticed that its channel is dead, or once the cloud accepts channels again.
 */

describe.each([
  [
    'is dead, which the phone has not noticed',
    { start: startPhoneWithDeadChannel, restoreChannel: (phone: Phone) => phone.noticeLostChannel() },
  ],
  [
    'has been refused since the app was started',
    { start: startPhoneWithRefusedChannel, restoreChannel: acceptChannels },
  ],
])('a phone whose live channel %s', (_, { start, restoreChannel }) => {
  const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);
  let otherPhone: Phone;
  let phoneWithoutChannel: Phone;
  beforeEach(async () => {
    otherPhone = await startPhoneWithChannel();
    phoneWithoutChannel = await start();
  });

  it('does not lose its new room when another phone creates one', async () => {
    await createRoom(phoneWithoutChannel, 'Attic');
    await createRoom(otherPhone, 'Cellar');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    await restoreChannel(phoneWithoutChannel);

    await expect.poll(phoneWithoutChannel.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('does not remove the new room of another phone by creating one itself', async () => {
    await createRoom(otherPhone, 'Cellar');
    await createRoom(phoneWithoutChannel, 'Attic');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    await restoreChannel(phoneWithoutChannel);

    await expect.poll(phoneWithoutChannel.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('shows other phones its new room once the channel is back', async () => {
    await createRoom(phoneWithoutChannel, 'Attic');

    await restoreChannel(phoneWithoutChannel);

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });

  async function createRoom(phone: Phone, name: string) {
    phone.addRoom(name);
    await expect.poll(roomsInCloud).toContain(name);
    await untilSynced(phone);
  }
});

async function startPhoneWithChannel(): Promise<Phone> {
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  return phone;
}

async function startPhoneWithDeadChannel(): Promise<Phone> {
  const phone = await startPhoneWithChannel();
  phone.loseChannelUnnoticed();
  return phone;
}

function startPhoneWithRefusedChannel(): Promise<Phone> {
  return startPhoneWithoutChannel(shortTimeouts);
}
