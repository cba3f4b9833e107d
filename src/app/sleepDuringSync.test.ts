import { beforeEach, describe, expect, it } from 'vitest';
import {
  addRoomAndRequestHome,
  addRoomAndUpload,
  addRoomUnnoticed,
  homesSentToOtherPhonesWith,
  newRoomsInCloud,
  startUnnotifiedPhones,
  untilInCloud,
} from './testing/lateResponses';
import { letPhonesSleepAndWakeUp, type Phone } from './testing/phonesOfOneCloud';

// A phone always uploads its whole list of rooms. After a sleep, the list may lack a room that another phone has added.
describe('a phone does not delete another phone’s new room if it sleeps', () => {
  let sleepyPhone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [sleepyPhone, otherPhone] = await startUnnotifiedPhones();
  });

  it('before it uploads a room of its own', async () => {
    await addRoomUnnoticed(otherPhone, 'Cellar', { by: sleepyPhone });

    sleepyPhone.addRoom('Attic');
    letPhonesSleepAndWakeUp();
    await untilInCloud('Attic');

    expect(newRoomsInCloud()).toEqual(['Attic', 'Cellar']);
  });

  it('while it reads the home', async () => {
    const homeWithoutCellar = await addRoomAndRequestHome(sleepyPhone, 'Attic');
    await addRoomUnnoticed(otherPhone, 'Cellar', { by: sleepyPhone });

    letPhonesSleepAndWakeUp();
    await homeWithoutCellar.arrive();
    await untilInCloud('Attic');

    expect(newRoomsInCloud()).toEqual(['Attic', 'Cellar']);
  });

  it('between the uploads of two rooms', async () => {
    const responseForAttic = await addRoomAndUpload(sleepyPhone, 'Attic');
    sleepyPhone.addRoom('Loft'); // is uploaded after this response
    await addRoomUnnoticed(otherPhone, 'Cellar', { by: sleepyPhone });

    letPhonesSleepAndWakeUp();
    await responseForAttic.arrive();
    await untilInCloud('Loft');

    expect(newRoomsInCloud()).toEqual(['Attic', 'Cellar', 'Loft']);
    expect(sleepyPhone.rooms()).toContain('Cellar');
    for (const home of homesSentToOtherPhonesWith('Loft')) expect(home).toContain('Cellar');
  });
});
