import { beforeEach, describe, expect, it } from 'vitest';
import {
  cloud,
  letPhonesSleep,
  type Phone,
  pause,
  roomsInCloud,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

/*
 * A phone falls asleep in the middle of a sync. In the meantime, another phone adds a room. The sleeping phone isn't
 * notified of that. When it wakes up, it must not save its outdated home without that room.
 */

describe('a phone keeps a room that another phone has added if it falls asleep', () => {
  let phone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [phone, otherPhone] = await startTwoPhones();
    cloud.faults.add({ what: 'publishSettings', silent: true });
  });

  async function addCellarOnOtherPhone() {
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
  }

  it('right after a change of its own', async () => {
    await addCellarOnOtherPhone();
    await pause(); // in case the phone is notified
    expect(phone.rooms()).not.toContain('Cellar');

    phone.addRoom('Attic');
    letPhonesSleep();

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(roomsInCloud()).toContain('Cellar');
  });

  it('while it reads the home', async () => {
    phone.duringNextRead(async () => {
      await addCellarOnOtherPhone();
      phone.addRoom('Attic');
      letPhonesSleep();
    });
    phone.readHome();

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(roomsInCloud()).toContain('Cellar');
  });

  it('while it uploads the home, and sends others no outdated home', async () => {
    phone.duringNextUpload(async () => {
      phone.addRoom('Loft'); // so that the home differs from the uploaded one
      await addCellarOnOtherPhone();
      await pause();
      letPhonesSleep();
      cloud.journal.clear();
    });
    phone.addRoom('Attic');

    await expect.poll(phone.rooms).toContain('Cellar');
    const publishedHomes = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
    for (const publishedHome of publishedHomes) expect(publishedHome).toContain('Cellar');
  });
});
