import { beforeEach, describe, expect, it, vi } from 'vitest';
import { SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// A phone always uploads its whole list of rooms. After a sleep, the list may lack a room that another phone has added.
beforeEach(() => startSharedHome());

/** The clock jumps forward, and timers that were due in the meantime run late. */
const letPhonesSleepAndWakeUp = () => vi.setSystemTime(Date.now() + 30 * SECOND);

/** Bob adds the room "Cellar". Alice's phone isn't notified of it. */
async function addCellar(): Promise<void> {
  bob.closeChannel();
  bob.addRoom('Cellar');
  await bob.untilSaved();
  expect(alice.rooms()).not.toContain('Cellar');
}

describe('Alice’s phone does not delete Bob’s new room if it sleeps', () => {
  it('before it uploads a room of her own', async () => {
    await addCellar();

    alice.addRoom('Attic');
    letPhonesSleepAndWakeUp();
    await alice.untilSaved();

    const rooms = ['Room 1', 'Room 2', 'Room 3', 'Cellar', 'Attic'];
    expectInCloud({ rooms });
    await expectInTheEnd({ rooms });
  });

  it('while it reads the home', async () => {
    alice.addRoom('Attic'); // Before the phone uploads the room, it reads the home.
    const homeWithoutCellar = await alice.holdNext('response with the home');
    await addCellar();

    letPhonesSleepAndWakeUp();
    await homeWithoutCellar.arrive();
    await alice.untilSaved();

    expectInCloud({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Cellar', 'Attic'] });
  });

  it('between the uploads of two rooms', async () => {
    alice.addRoom('Attic');
    const responseForAttic = await alice.holdNext('response to a save');
    alice.addRoom('Loft'); // is uploaded after this response
    await addCellar();
    const sent = vi.spyOn(cloud, 'receive');

    letPhonesSleepAndWakeUp();
    await responseForAttic.arrive();
    await letPhonesSync();

    expectInCloud({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Attic', 'Cellar', 'Loft'] });
    expect(alice.rooms()).toContain('Cellar');
    const roomsSentToPhones = sent.mock.calls.map(([, , payload]) => JSON.stringify(payload));
    const withLoft = roomsSentToPhones.filter((rooms) => rooms.includes('Loft'));
    expect(withLoft).not.toEqual([]);
    for (const rooms of withLoft) expect(rooms).toContain('Cellar');
  });
});
