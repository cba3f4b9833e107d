import { beforeEach, describe, expect, it } from 'vitest';
import { ignoreLiveChanges } from './testing/cloudTroubles';
import {
  cloud,
  letPhonesSleepAndWakeUp,
  type Phone,
  pause,
  roomsInCloud,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

/*
 * Phones always upload their whole list of rooms. In each test, the sleepy phone adds a room without knowing that the
 * other phone has added a cellar. Then both phones sleep for half a minute, in the middle of its sync. After that, the
 * sync continues, and must not upload a list without the cellar.
 */

describe('a phone does not remove the new room of another phone if it sleeps', () => {
  let sleepyPhone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [sleepyPhone, otherPhone] = await startTwoPhones();
    ignoreLiveChanges(); // so that the sleepy phone isn't notified of the cellar
  });

  async function addCellarOnOtherPhone() {
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
  }

  it('right after adding a room itself', async () => {
    await addCellarOnOtherPhone();
    await pause();
    expect(sleepyPhone.rooms()).not.toContain('Cellar'); // really wasn't notified

    sleepyPhone.addRoom('Attic');
    letPhonesSleepAndWakeUp(); // for half a minute, after which the sync continues

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(roomsInCloud()).toContain('Cellar');
  });

  it('while it reads the home', async () => {
    const responseWithoutCellar = sleepyPhone.holdNextRead();
    sleepyPhone.readHome();
    await responseWithoutCellar.isHandled; // by the cloud, but the phone hasn't received it yet
    await addCellarOnOtherPhone();

    sleepyPhone.addRoom('Attic');
    letPhonesSleepAndWakeUp();
    responseWithoutCellar.release();

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(roomsInCloud()).toContain('Cellar');
  });

  it('while it uploads the home', async () => {
    const response = sleepyPhone.holdNextUpload();
    sleepyPhone.addRoom('Attic');
    await response.isHandled; // the cloud has the attic, but the phone doesn't know that yet
    await addCellarOnOtherPhone();

    sleepyPhone.addRoom('Loft');
    await pause(); // the upload of the loft now waits until the phone gets the response to that of the attic
    letPhonesSleepAndWakeUp();
    cloud.journal.clear(); // only what the phone sends after its sleep is checked below
    response.release();

    await expect.poll(roomsInCloud).toContain('Loft');
    expect(roomsInCloud()).toContain('Cellar');
    expect(sleepyPhone.rooms()).toContain('Cellar');
    // Phones also send their home to each other. None of these homes may lack the cellar.
    const sentHomes = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
    expect(sentHomes).not.toEqual([]);
    for (const home of sentHomes) expect(home).toContain('Cellar');
  });
});
