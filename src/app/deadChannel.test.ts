import { beforeEach, describe, expect, it } from 'vitest';
import {
  type Phone,
  roomsInCloud,
  shortTimeouts,
  startPhone,
  startPhoneWithoutChannel,
  untilSettled,
} from './testing/phonesOfOneCloud';

/* Phones notify each other of changes on a live channel. Without it, they can still read and save the home. */

describe.each([
  ['is dead without the phone noticing', startPhoneWithDeadChannel],
  ['has been refused since the app started', () => startPhoneWithoutChannel(shortTimeouts)],
])('a phone whose live channel %s', (_, start) => {
  let otherPhone: Phone;
  let phone: Phone;
  let restoreChannel: () => void;
  beforeEach(async () => {
    otherPhone = await startPhone(shortTimeouts);
    await otherPhone.untilRead();
    ({ phone, restoreChannel } = await start());
  });

  it('keeps its new room if another phone creates one later', async () => {
    await createRoom(phone, 'Attic');
    await createRoom(otherPhone, 'Cellar');

    await expectBothRooms();
  });

  it('keeps the new room of another phone if it creates one later', async () => {
    await createRoom(otherPhone, 'Cellar');
    await createRoom(phone, 'Attic');

    await expectBothRooms();
  });

  it('shows others its new room once the channel is back', async () => {
    await createRoom(phone, 'Attic');

    restoreChannel();

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });

  async function createRoom(creator: Phone, name: string) {
    creator.addRoom(name);
    await expect.poll(roomsInCloud).toContain(name);
    await untilSettled([creator]);
  }

  async function expectBothRooms() {
    const both = expect.arrayContaining(['Attic', 'Cellar']);
    expect(roomsInCloud()).toEqual(both);
    restoreChannel();
    await expect.poll(phone.rooms).toEqual(both);
    expect(roomsInCloud()).toEqual(both);
  }
});

async function startPhoneWithDeadChannel() {
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  return { phone, restoreChannel: phone.loseChannel() };
}
