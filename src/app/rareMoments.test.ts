/*
 * Puts a simulated home through long waits, refused uploads and wrong clocks, and expects the
 * cloud to have the right rooms afterwards. The tests share one home and one open phone, both made
 * anew for each test. Helpers cut a phone off or rename a room by its position, and the checks
 * read the cloud's shared settings directly.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { HttpRequest } from '#/platform/http';
import type { VirtualPhone } from './testing/virtualHome/startVirtualPhone';
import { names, VirtualHome } from './testing/virtualHome/VirtualHome';
import { pass, startVirtualTime } from './testing/virtualHome/virtualTime';

/*
 * What hardly ever happens to a home, and must lose nothing either.
 */

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

let home: VirtualHome;
let his: VirtualPhone;
let endTime: () => void;
beforeEach(async () => {
  endTime = startVirtualTime(1);
  home = new VirtualHome();
  await home.start();
  his = await home.open('A');
});
// Takes things down in reverse order, so the home ends while virtual time is still in force.
afterEach(() => {
  home.end();
  endTime();
});

/** The phone can read the cloud and not save there, and has no live channel. */
function refuse({ name, channel }: VirtualPhone): void {
  home.cloud.setMood(name, { refusal: 503 });
  channel.connected = false;
}
const rename = ({ run, store, roomActions }: VirtualPhone, index: number, name: string) =>
  run(() => store.dispatch(roomActions.updateRoom({ ...store.getState().rooms.list[index]!, name })));
const roomsInCloud = () => home.cloud.shared.settings.rooms.map(({ name }) => name);
const timesInCloud = () => home.cloud.shared.settings.configuration.times;

it('a removal waits for the cloud for longer than anybody remembers removals', async () => {
  refuse(his);
  his.run(() => his.store.dispatch(his.roomActions.removeRoom('Room 1')));
  await pass(MINUTE_MS);
  for (const name of names) home.putAway(await home.open(name));
  await pass(70 * DAY_MS);
  his = await home.open('A');
  refuse(his);
  await pass(MINUTE_MS);
  home.cloud.setMood('A', undefined);
  await home.settle();
  expect(roomsInCloud()).toEqual(['Room 0', 'Room 2']);
});

it('a cloud that refuses a change once hears its time with one of the next', async () => {
  // Bound to the cloud, because the copy is later called on its own and would otherwise lose its
  // this.
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = async (who: string, request: HttpRequest) => {
    if (request.method === 'GET') return answer(who, request);
    home.cloud.answer = answer;
    return { status: 400, headers: {}, body: new Uint8Array() };
  };
  his.channel.connected = false;
  rename(his, 0, 'Hall');
  await pass(MINUTE_MS);
  // Hall has arrived although the first upload got a 400, so another one went out without the
  // times.
  expect([roomsInCloud()[0], timesInCloud()]).toEqual(['Hall', undefined]);
  await pass(MINUTE_MS * 10);
  rename(his, 0, 'Attic');
  await pass(MINUTE_MS);
  expect(timesInCloud()).toHaveProperty('rooms');
});

it('a change holds beside one that somebody has made in the last moment of the century', async () => {
  const times = { rooms: { 'Room 1': { parts: { name: Date.UTC(2100, 0) - 1 } } } };
  home.cloud.write({ configuration: { ...home.cloud.shared.settings.configuration, times } });
  his.reconnect();
  await pass(MINUTE_MS);
  refuse(his);
  rename(his, 0, 'Hall');
  rename(his, 1, 'Bath');
  // Both renames are still refused by the cloud when the app goes away. They must outlast it on
  // the phone, and the next start has to send them.
  home.putAway(his);
  his = await home.open('A');
  await home.settle();
  expect(roomsInCloud()).toEqual(['Hall', 'Bath', 'Room 2']);
});

it('of two who know nothing of each other the later one is right, though a phone was once a month ahead', async () => {
  const clock = home.clocks.get('C')!;
  // Hall gets a time about 30 days in the future, which stays in the home after the clock is set
  // right. Later renames must still win by their real order.
  clock.ahead = 30 * DAY_MS;
  await pass(MINUTE_MS);
  rename(await home.open('C'), 0, 'Hall');
  await pass(MINUTE_MS);
  clock.ahead = 0;
  const hers = await home.open('B');
  for (const phone of [his, hers]) refuse(phone);
  for (const name of ['Bath', 'Shower', 'Sauna']) rename(his, 1, name);
  // Makes Attic five seconds later than Sauna, the last of his three names. Both phones are cut
  // off, so neither learns of the other's rename before the home settles.
  await pass(5000);
  rename(hers, 1, 'Attic');
  await home.settle();
  expect(roomsInCloud()).toEqual(['Hall', 'Attic', 'Room 2']);
});
