import { beforeEach, describe, expect, it } from 'vitest';
import {
  createAndSaveRoom,
  type Phone,
  roomsInCloud,
  shortTimeouts,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

// Phones notify each other of changes on a live channel. Without it, they can still read and save the home.
describe('a phone that has not noticed that its live channel is dead', () => {
  let phone: Phone;
  let otherPhone: Phone;
  const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);

  beforeEach(async () => {
    [phone, otherPhone] = await startTwoPhones(shortTimeouts);
    phone.loseChannelUnnoticed();
  });

  it('keeps its new room when the other phone creates one later', async () => {
    await createAndSaveRoom(phone, 'Attic');
    await createAndSaveRoom(otherPhone, 'Cellar');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    await phone.noticeLostChannel(); // the phone opens another channel

    await expect.poll(phone.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('keeps the other phone’s new room when it creates one later', async () => {
    await createAndSaveRoom(otherPhone, 'Cellar');
    await createAndSaveRoom(phone, 'Attic');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    await phone.noticeLostChannel();

    await expect.poll(phone.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('shows the other phone its new room once it has another channel', async () => {
    await createAndSaveRoom(phone, 'Attic');

    await phone.noticeLostChannel();

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });
});
