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
// that another phone has added.

let sleepyPhone: Phone;
let otherPhone: Phone;
beforeEach(async () => {
  [sleepyPhone, otherPhone] = await startTwoPhones();
  ignoreLiveChanges(); // so that the sleepy phone isn't notified of the other phone's new room
});

async function addCellarOnOtherPhone() {
  otherPhone.addRoom('Cellar');
  await expect.poll(roomsInCloud).toContain('Cellar');
}

it('a phone that sleeps before its upload does not delete another phone’s new room', async () => {
  await addCellarOnOtherPhone();
  await pause(); // in case the sleepy phone is notified
  expect(sleepyPhone.rooms()).not.toContain('Cellar');

  sleepyPhone.addRoom('Attic');
  letPhonesSleepAndWakeUp();

  await expect.poll(roomsInCloud).toContain('Attic');
  expect(roomsInCloud()).toContain('Cellar');
});

it('a phone that sleeps while it reads the home does not delete another phone’s new room', async () => {
  const responseWithoutCellar = sleepyPhone.holdNextRead();
  sleepyPhone.addRoom('Attic'); // Before the upload, the phone reads the home.
  await responseWithoutCellar.isHandled; // The cloud has sent it, but it hasn't arrived.
  await addCellarOnOtherPhone();

  letPhonesSleepAndWakeUp();
  responseWithoutCellar.release();

  await expect.poll(roomsInCloud).toContain('Attic');
  expect(roomsInCloud()).toContain('Cellar');
});

describe('a phone that sleeps between two uploads', () => {
  beforeEach(async () => {
    const responseForAttic = sleepyPhone.holdNextUpload();
    sleepyPhone.addRoom('Attic');
    await responseForAttic.isHandled; // The cloud has saved the attic, but its response hasn't arrived.
    expect(roomsInCloud()).toContain('Attic');
    sleepyPhone.addRoom('Loft'); // is uploaded after this response
    await addCellarOnOtherPhone();

    letPhonesSleepAndWakeUp();
    responseForAttic.release();
    await expect.poll(roomsInCloud).toContain('Loft');
  });

  it('does not delete another phone’s new room', () => {
    expect(roomsInCloud()).toContain('Cellar');
    expect(sleepyPhone.rooms()).toContain('Cellar');
  });

  it('does not send the other phones a home without their new room', () => {
    const sentHomes = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
    const homesWithLoft = sentHomes.filter((home) => home.includes('Loft'));
    expect(homesWithLoft).not.toEqual([]);
    for (const home of homesWithLoft) expect(home).toContain('Cellar');
  });
});
