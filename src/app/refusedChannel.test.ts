/*
 * Checks that two phones on one cloud lose no new room although one starts without its live
 * channel. Rooms are saved first, then acceptChannels() lets the missing channel open, and polling
 * waits until a phone has caught up.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import {
  acceptChannels,
  createAndSaveRoom,
  type Phone,
  roomsInCloud,
  shortTimeouts,
  startPhone,
  startPhoneWithoutChannel,
} from './testing/phonesOfOneCloud';

// Phones notify each other of changes on a live channel. Without it, they can still read and save the home.
describe('a phone whose live channel is refused by the cloud', () => {
  let phone: Phone;
  let otherPhone: Phone;
  // Ignores the order and any further rooms, since what matters is that neither room is lost.
  const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);

  beforeEach(async () => {
    otherPhone = await startPhone(shortTimeouts);
    await otherPhone.untilRead();
    phone = await startPhoneWithoutChannel(shortTimeouts);
  });

  it('keeps its new room when the other phone creates one later', async () => {
    await createAndSaveRoom(phone, 'Attic');
    await createAndSaveRoom(otherPhone, 'Cellar');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    acceptChannels(); // the phone soon tries again to open its channel

    await expect.poll(phone.rooms).toEqual(atticAndCellar);
    // Looks at the cloud once more, because the phone could have overwritten it with an older list
    // after its channel opened.
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('keeps the other phone’s new room when it creates one later', async () => {
    await createAndSaveRoom(otherPhone, 'Cellar');
    await createAndSaveRoom(phone, 'Attic');
    expect(roomsInCloud()).toEqual(atticAndCellar);

    acceptChannels();

    await expect.poll(phone.rooms).toEqual(atticAndCellar);
    expect(roomsInCloud()).toEqual(atticAndCellar);
  });

  it('shows the other phone its new room once its channel is accepted', async () => {
    await createAndSaveRoom(phone, 'Attic');

    acceptChannels();

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });
});
