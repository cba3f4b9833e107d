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
afterEach(() => {
  home.end();
  endTime();
});

/** He can read the cloud and not save there, and has no live channel. */
function refuse(): void {
  home.cloud.setMood('A', { refusal: 503 });
  his.channel.connected = false;
}
const rename = (index: number, name: string) =>
  his.run(() => {
    const room = his.store.getState().rooms.list[index]!;
    his.store.dispatch(his.roomActions.updateRoom({ ...room, name }));
  });
const roomsInCloud = () => home.cloud.shared.settings.rooms.map(({ name }) => name);
const timesInCloud = () => home.cloud.shared.settings.configuration.times;

it('a removal waits for the cloud for longer than anybody remembers removals', async () => {
  refuse();
  his.run(() => his.store.dispatch(his.roomActions.removeRoom('Room 1')));
  await pass(MINUTE_MS);
  for (const name of names) home.putAway(await home.open(name));
  await pass(70 * DAY_MS);
  his = await home.open('A');
  refuse();
  await pass(MINUTE_MS);
  home.cloud.setMood('A', undefined);
  await home.settle();
  expect(roomsInCloud()).toEqual(['Room 0', 'Room 2']);
});

it('a cloud that refuses a change once hears its time with one of the next', async () => {
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = async (who: string, request: HttpRequest) => {
    if (request.method === 'GET') return answer(who, request);
    home.cloud.answer = answer;
    return { status: 400, headers: {}, body: new Uint8Array() };
  };
  his.channel.connected = false;
  rename(0, 'Hall');
  await pass(MINUTE_MS);
  expect([roomsInCloud()[0], timesInCloud()]).toEqual(['Hall', undefined]);
  await pass(MINUTE_MS * 10);
  rename(0, 'Attic');
  await pass(MINUTE_MS);
  expect(timesInCloud()).toHaveProperty('rooms');
});

it('a change holds beside one that somebody has made in the last moment of the century', async () => {
  const times = { rooms: { 'Room 1': { parts: { name: Date.UTC(2100, 0) - 1 } } } };
  home.cloud.write({ configuration: { ...home.cloud.shared.settings.configuration, times } });
  his.reconnect();
  await pass(MINUTE_MS);
  refuse();
  rename(0, 'Hall');
  rename(1, 'Bath');
  home.putAway(his);
  his = await home.open('A');
  await home.settle();
  expect(roomsInCloud()).toEqual(['Hall', 'Bath', 'Room 2']);
});
