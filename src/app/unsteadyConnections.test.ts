/*
 * Two phones change rooms at random while their connections come and go; afterwards the cloud and
 * both phones must hold exactly the users' rooms.
 */
import { expect, it } from 'vitest';
import { roomsInCloud } from './testing/phonesOfOneCloud';
import { startUnsteadyPhones } from './testing/startUnsteadyPhones';

it('two phones that go offline again and again lose no rooms', async () => {
  const phones = await startUnsteadyPhones();

  await phones.changeRooms({ steps: 80 }); // Their users add and remove rooms at random, online and offline.
  phones.goOnline();

  // Sorted, since the order of the rooms isn't checked here.
  const expectedRooms = phones.roomsOfUsers().toSorted();
  await expect.poll(() => roomsInCloud().toSorted()).toEqual(expectedRooms);
  await expect.poll(() => phones.alice.rooms().toSorted()).toEqual(expectedRooms);
  await expect.poll(() => phones.bob.rooms().toSorted()).toEqual(expectedRooms);
});
