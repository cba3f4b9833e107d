/*
 * Plays out failures of a simulated home on a virtual clock and compares what the cloud holds in
 * the end. Virtual time, the home and phone A start in this order before each test. A test then
 * blocks saves, reopens a phone or shifts a clock, and lets time pass or the home settle. Whoever
 * reopens phone A must also replace hisPhone, because the helpers act on the object they are
 * given.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { HttpRequest } from '#/platform/http';
import type { VirtualPhone } from './testing/virtualHome/startVirtualPhone';
import { names, VirtualHome } from './testing/virtualHome/VirtualHome';
import { passTime, startVirtualTime } from './testing/virtualHome/virtualTime';

/* Rare events in a home, which must not lose any data. */

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

let home: VirtualHome;
let hisPhone: VirtualPhone;
let endVirtualTime: () => void;
beforeEach(async () => {
  endVirtualTime = startVirtualTime(1);
  home = new VirtualHome();
  await home.start();
  hisPhone = await home.open('A');
});
afterEach(() => {
  home.end();
  endVirtualTime();
});

/** Makes the cloud refuse all saves of a phone, and closes its live channel. The phone can still read. */
function refuseSaves({ name, channel }: VirtualPhone): void {
  home.cloud.setConditions(name, { refusal: 503 });
  channel.connected = false;
}
/**
 * Copies the room as it is at the moment of the call and replaces its name. The index must exist:
 * spreading undefined would yield a room with a name and no other field.
 */
const rename = ({ run, store, roomActions }: VirtualPhone, index: number, name: string) =>
  run(() => store.dispatch(roomActions.updateRoom({ ...store.getState().rooms.list[index]!, name })));
const roomsInCloud = () => home.cloud.shared.settings.rooms.map(({ name }) => name);
const timesInCloud = () => home.cloud.shared.settings.configuration.times;

it('saves a removal even after 70 days, when phones no longer remember removals', async () => {
  refuseSaves(hisPhone);
  hisPhone.run(() => hisPhone.store.dispatch(hisPhone.roomActions.removeRoom('Room 1')));
  await passTime(MINUTE_MS);
  for (const name of names) home.closeApp(await home.open(name));
  await passTime(70 * DAY_MS);
  hisPhone = await home.open('A');
  // The refusal is set by the phone's name, but the channel hangs on the phone object, so the
  // newly opened one has to be cut off again.
  refuseSaves(hisPhone);
  await passTime(MINUTE_MS);
  home.cloud.setConditions('A', undefined);
  await home.settle();
  expect(roomsInCloud()).toEqual(['Room 0', 'Room 2']);
});

it('sends change times again with a later change, after the cloud has refused one upload with them', async () => {
  const answer = home.cloud.answer.bind(home.cloud);
  // Refuses a single request that isn't a GET. The original method is back in place before the 400
  // is returned, so the next upload gets through.
  home.cloud.answer = async (phone: string, request: HttpRequest) => {
    if (request.method === 'GET') return answer(phone, request);
    home.cloud.answer = answer;
    return { status: 400, headers: {}, body: new Uint8Array() };
  };
  hisPhone.channel.connected = false;
  rename(hisPhone, 0, 'Hall');
  await passTime(MINUTE_MS);
  expect([roomsInCloud()[0], timesInCloud()]).toEqual(['Hall', undefined]);
  await passTime(MINUTE_MS * 10);
  rename(hisPhone, 0, 'Attic');
  await passTime(MINUTE_MS);
  expect(timesInCloud()).toHaveProperty('rooms');
});

it('keeps new changes, although another one has a time at the end of the century', async () => {
  // One millisecond before 2100, that is 31 December 2099, 23:59:59.999 UTC. It is the time of
  // Room 1's name, which the rename to Bath must replace even so.
  const times = { rooms: { 'Room 1': { parts: { name: Date.UTC(2100, 0) - 1 } } } };
  home.cloud.write({ configuration: { ...home.cloud.shared.settings.configuration, times } });
  hisPhone.reconnect();
  await passTime(MINUTE_MS);
  refuseSaves(hisPhone);
  rename(hisPhone, 0, 'Hall');
  rename(hisPhone, 1, 'Bath');
  home.closeApp(hisPhone);
  hisPhone = await home.open('A');
  await home.settle();
  expect(roomsInCloud()).toEqual(['Hall', 'Bath', 'Room 2']);
});

it('the later of two independent changes wins, although a phone’s clock was once a month ahead', async () => {
  const clock = home.clocks.get('C')!;
  clock.ahead = 30 * DAY_MS;
  await passTime(MINUTE_MS);
  rename(await home.open('C'), 0, 'Hall');
  await passTime(MINUTE_MS);
  clock.ahead = 0;
  const herPhone = await home.open('B');
  for (const phone of [hisPhone, herPhone]) refuseSaves(phone);
  // Three renames against one: if the number of changes decided, Sauna would win. Attic is
  // expected because it comes later.
  for (const name of ['Bath', 'Shower', 'Sauna']) rename(hisPhone, 1, name);
  await passTime(5000);
  rename(herPhone, 1, 'Attic');
  await home.settle();
  expect(roomsInCloud()).toEqual(['Hall', 'Attic', 'Room 2']);
});
