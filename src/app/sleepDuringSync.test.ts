import { beforeEach, describe, expect, it } from 'vitest';
import {
  cloud,
  letPhonesSleepAndWakeUp,
  type Phone,
  pause,
  roomsInCloud,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

// A phone always uploads its whole list of rooms. After a sleep, the list may lack a room that another phone has added.
describe('a phone does not delete another phone’s new room if it sleeps', () => {
  let sleepyPhone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [sleepyPhone, otherPhone] = await startTwoPhones();
    cloud.faults.add({ what: 'publishSettings', silent: true }); // so that they aren't notified of each other's changes
  });

  async function addCellarOnOtherPhone() {
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    await pause(); // in case the sleepy phone is notified
    expect(sleepyPhone.rooms()).not.toContain('Cellar');
  }

  it('before it uploads a room of its own', async () => {
    await addCellarOnOtherPhone();

    sleepyPhone.addRoom('Attic');
    letPhonesSleepAndWakeUp();
    await expect.poll(roomsInCloud).toContain('Attic');

    expect(roomsInCloud().toSorted()).toEqual(['Attic', 'Bedroom', 'Cellar', 'Kitchen', 'Living room']);
  });

  it('while it reads the home', async () => {
    const homeWithoutCellar = sleepyPhone.holdNextRead();
    sleepyPhone.addRoom('Attic'); // Before the phone uploads the room, it reads the home.
    await homeWithoutCellar.isHandled;
    await addCellarOnOtherPhone();

    letPhonesSleepAndWakeUp();
    homeWithoutCellar.release();
    await pause(); // until the phone has handled the response
    await expect.poll(roomsInCloud).toContain('Attic');

    expect(roomsInCloud().toSorted()).toEqual(['Attic', 'Bedroom', 'Cellar', 'Kitchen', 'Living room']);
  });

  it('between the uploads of two rooms', async () => {
    const responseForAttic = sleepyPhone.holdNextUpload();
    sleepyPhone.addRoom('Attic');
    await responseForAttic.isHandled;
    expect(roomsInCloud()).toContain('Attic');
    sleepyPhone.addRoom('Loft'); // is uploaded after this response
    await addCellarOnOtherPhone();

    letPhonesSleepAndWakeUp();
    responseForAttic.release();
    await pause(); // until the phone has handled the response
    await expect.poll(roomsInCloud).toContain('Loft');

    expect(roomsInCloud().toSorted()).toEqual([
      'Attic',
      'Bedroom',
      'Cellar',
      'Kitchen',
      'Living room',
      'Loft',
    ]);
    expect(sleepyPhone.rooms()).toContain('Cellar');
    const homesSentToPhones = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
    const homesWithLoft = homesSentToPhones.filter((home) => home.includes('Loft'));
    expect(homesWithLoft).not.toEqual([]);
    for (const home of homesWithLoft) expect(home).toContain('Cellar');
  });
});
