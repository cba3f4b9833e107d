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

// A phone always uploads its whole list of rooms. If this list is outdated after a sleep, the upload could delete a room
// that another phone has added. Both phones sleep here, but only the sleepy one still has something to upload.
describe('a phone that adds a room and then sleeps', () => {
  let sleepyPhone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [sleepyPhone, otherPhone] = await startTwoPhones();
    ignoreLiveChanges(); // the cloud doesn't notify the sleepy phone of the cellar
  });

  async function addCellarOnOtherPhone() {
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
  }

  it('does not delete another phone’s new room', async () => {
    await addCellarOnOtherPhone();
    await pause(); // long enough for a notification
    expect(sleepyPhone.rooms()).not.toContain('Cellar');

    sleepyPhone.addRoom('Attic');
    letPhonesSleepAndWakeUp();

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(roomsInCloud()).toContain('Cellar');
  });

  it('does not delete another phone’s new room if it fell asleep while reading the home', async () => {
    const response = sleepyPhone.holdNextRead();
    sleepyPhone.readHome();
    await response.isHandled; // the cloud has sent the home without the cellar, but the response is held back
    await addCellarOnOtherPhone();

    sleepyPhone.addRoom('Attic');
    letPhonesSleepAndWakeUp();
    response.release();

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(roomsInCloud()).toContain('Cellar');
  });

  it('does not delete another phone’s new room if it fell asleep while uploading its own', async () => {
    await sleepDuringUpload({ meanwhile: addCellarOnOtherPhone });

    expect(roomsInCloud()).toContain('Cellar');
    expect(sleepyPhone.rooms()).toContain('Cellar');
  });

  // Phones also send their changes directly to each other.
  it('does not send the other phones a home without their new room', async () => {
    await sleepDuringUpload({ meanwhile: addCellarOnOtherPhone });

    const sentHomes = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
    expect(sentHomes).not.toEqual([]);
    for (const home of sentHomes) expect(home).toContain('Cellar');
  });

  /** Lets the phone upload an attic, and sleep before it can also upload a loft. Resolves once the loft is in the cloud. */
  async function sleepDuringUpload({ meanwhile }: { meanwhile: () => Promise<void> }) {
    const response = sleepyPhone.holdNextUpload();
    sleepyPhone.addRoom('Attic');
    await response.isHandled; // the cloud has stored the attic, but its response is held back
    await meanwhile();

    sleepyPhone.addRoom('Loft');
    await pause(); // the phone doesn't upload the loft yet, because it still waits for the first response
    letPhonesSleepAndWakeUp();
    cloud.journal.clear(); // from now on, it lists what the phone sends after its sleep
    response.release();
    await expect.poll(roomsInCloud).toContain('Loft');
  }
});
