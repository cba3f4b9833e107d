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

// Phones notify each other of changes on a live channel. Without it, they can still read and save the home.
describe.each([
  [
    'a phone that has not noticed that its live channel is dead',
    { start: startPhoneWithDeadChannel, restoreChannel: letPhoneReplaceDeadChannel },
  ],
  [
    'a phone whose live channel is refused by the cloud',
    { start: startPhoneWithRefusedChannel, restoreChannel: acceptChannels },
  ],
])('%s', (_, { start, restoreChannel }) => {
  const roomsWithAtticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);
  let otherPhone: Phone;
  let phoneWithoutChannel: Phone;
  beforeEach(async () => {
    otherPhone = await startPhoneWithChannel();
    phoneWithoutChannel = await start();
  });

  it('keeps its new room when another phone creates one later', async () => {
    await createRoom(phoneWithoutChannel, 'Attic');
    await createRoom(otherPhone, 'Cellar');
    expect(roomsInCloud()).toEqual(roomsWithAtticAndCellar);

    await restoreChannel(phoneWithoutChannel);

    await expect.poll(phoneWithoutChannel.rooms).toEqual(roomsWithAtticAndCellar);
    expect(roomsInCloud()).toEqual(roomsWithAtticAndCellar);
  });

  it('does not remove another phone’s new room by creating its own', async () => {
    await createRoom(otherPhone, 'Cellar');
    await createRoom(phoneWithoutChannel, 'Attic');
    expect(roomsInCloud()).toEqual(roomsWithAtticAndCellar);

    await restoreChannel(phoneWithoutChannel);

    await expect.poll(phoneWithoutChannel.rooms).toEqual(roomsWithAtticAndCellar);
    expect(roomsInCloud()).toEqual(roomsWithAtticAndCellar);
  });

  it('shows other phones its new room once the channel is back', async () => {
    await createRoom(phoneWithoutChannel, 'Attic');

    await restoreChannel(phoneWithoutChannel);

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });

  async function createRoom(phone: Phone, name: string) {
    phone.addRoom(name);
    await expect.poll(roomsInCloud).toContain(name);
    await untilSynced(phone); // so that nothing is in flight when the next room is created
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

/** A phone opens another channel as soon as it notices that the old one is dead. */
function letPhoneReplaceDeadChannel(phone: Phone): Promise<void> {
  return phone.noticeLostChannel();
}

function startPhoneWithRefusedChannel(): Promise<Phone> {
  return startPhoneWithoutChannel(shortTimeouts);
}
