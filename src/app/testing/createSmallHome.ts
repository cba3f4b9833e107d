/*
 * Builds the records from the devices that the account already has, and swaps them in as one
 * change of the cloud's data. Other settings stay.
 */
import { toDeviceRef } from '#/devices/deviceRef';
import { createRoom, createRoutine, createTimer } from './newRecords';
import { cloud, settingsInCloud } from './phonesOfOneCloud';

const NUMBERS = [0, 1, 2, 3];

/** Gives the account only four rooms, groups, routines and timers, so that three phones often change the same one. */
export async function createSmallHome(): Promise<void> {
  cloud.data.change(replaceRecords);
  await cloud.data.saved();
}

function replaceRecords(): void {
  const members = settingsInCloud().devices.map(toDeviceRef);
  // Needs at least four devices, because number 3 reads `members[3]`.
  const lampOf = (number: number) => members[number]!.localDeviceId;
  // Rooms get separate pairs, groups overlap: room 1 holds the devices at indexes 2 and 3, group 1
  // those at 1 to 3. Below eight devices, the last rooms run short.
  Object.assign(settingsInCloud(), {
    rooms: NUMBERS.map((number) => ({
      ...createRoom(`Room ${number}`),
      devices: members.slice(2 * number, 2 * number + 2),
    })),
    deviceGroups: NUMBERS.map((number) => ({
      id: `Group ${number}`,
      name: `Group ${number}`,
      type: 'group',
      devices: members.slice(number, number + 3),
    })),
    routines: NUMBERS.map((number) =>
      createRoutine({ id: 201 + number, name: `Routine ${number}`, lamp: lampOf(number) }),
    ),
    timers: NUMBERS.map((number) =>
      createTimer({ id: 1 + number, name: `Timer ${number}`, lamp: lampOf(number) }),
    ),
  });
}
