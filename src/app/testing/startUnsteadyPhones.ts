import { setTimeout as sleep } from 'node:timers/promises';
import { onTestFailed } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { cloud, type Phone, startTwoPhones } from './phonesOfOneCloud';

interface User {
  name: string;
  phone: Phone;
  /** The rooms that the user has created and not removed. Users only remove their own rooms. */
  rooms: string[];
}

/** Starts the phones of Alice and Bob, who share a home. Their connections to the cloud often fail. */
export async function startUnsteadyPhones() {
  const [alicesPhone, bobsPhone] = await startTwoPhones();
  const alice: User = { name: 'Alice', phone: alicesPhone, rooms: [] };
  const bob: User = { name: 'Bob', phone: bobsPhone, rooms: [] };
  const log: string[] = [];
  onTestFailed(() => console.log(log.join('\n')));

  const random = createRandom(1038);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  return {
    alice: alicesPhone,
    bob: bobsPhone,

    /** Lets this many random things happen, such as "Alice adds a room" or "Bob goes offline". */
    async changeRooms({ steps }: { steps: number }): Promise<void> {
      for (let step = 0; step < steps; step++) {
        const user = pick([alice, bob]);
        const event = pick(Object.keys(events));
        log.push(`${user.name} ${event}`);
        events[event]!(user);
        await sleep(40);
      }
    },

    /** Lets both phones reach the cloud again, and ends all other troubles. */
    goOnline(): void {
      cloud.faults.clear();
      for (const { phone } of [alice, bob]) {
        phone.goOnline();
        phone.closeChannel();
        phone.openChannel(); // without the usual pause
      }
    },

    /** Returns the rooms that the home must have: the first ones, and those that users have added and not removed. */
    roomsOfUsers: (): string[] => ['Kitchen', 'Living room', 'Bedroom', ...alice.rooms, ...bob.rooms],
  };
}

let roomCount = 0;
function addRoom({ phone, rooms }: User): void {
  const name = `Room ${++roomCount}`;
  rooms.push(name);
  phone.addRoom(name);
}

/** What can happen to a user, or to the cloud. */
const events: Record<string, (user: User) => void> = {
  'adds a room': addRoom,
  'adds another room': addRoom, // so that more rooms are added than removed
  'removes a room': ({ phone, rooms }) => {
    const name = rooms.shift();
    if (name) phone.removeRoom(name);
  },
  'goes offline': ({ phone }) => void phone.goOffline(),
  'goes online': ({ phone }) => phone.goOnline(),
  'reads the home': ({ phone }) => phone.readHome(),
  'meets a cloud that refuses a save': () =>
    cloud.faults.add({ what: 'POST /settings', status: 503, times: 1 }),
  'meets a cloud that responds late': () => cloud.faults.add({ what: 'GET /settings', delay: 30, times: 1 }),
};
