import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it, vi } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import type { Timer } from '#/devices/schedules/timersSlice';
import { timer } from './testing/newRecords';
import {
  cloud,
  eventually,
  home,
  hurried,
  logInWithoutChannel,
  type Phone,
  startAndLogIn,
  startBoth,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';
import { account, homeInCloud, homeOf, savedRooms } from './testing/wholeHome';

/** A phone that is cut off from the others although its requests work, and how to let it meet them again. */
const cutOff: Record<string, () => Promise<[Phone, () => void]>> = {
  'is dead, which it has not noticed yet': async () => {
    const phone = await startAndLogIn(undefined, hurried);
    await untilCurrent(phone);
    return [phone, phone.loseChannel()];
  },
  'was refused from its start on': () => logInWithoutChannel(hurried),
};

describe.each(Object.entries(cutOff))('a phone whose channel %s', (_, start) => {
  it.each([
    ['before', true],
    ['after', false],
  ])('makes a room %s somebody else makes one: both stay', async (_, isFirst) => {
    const other = await startAndLogIn(undefined, hurried);
    await untilCurrent(other);
    const [one, end] = await start();
    for (const [index, phone] of (isFirst ? [one, other] : [other, one]).entries()) {
      const name = `Room ${index}`;
      phone.addRoom(name);
      await eventually(() => expect(savedRooms()).toContain(name));
      await untilSettled([phone]);
    }
    const both = expect.arrayContaining(['Room 0', 'Room 1']);
    expect(savedRooms()).toEqual(both);
    end();
    await eventually(() => expect(one.rooms()).toEqual(both));
    expect(savedRooms()).toEqual(both);
  });

  it('makes a room: the others see it once they can hear of it, and touch nothing for that', async () => {
    const other = await startAndLogIn(undefined, hurried);
    await untilCurrent(other);
    const [one, end] = await start();
    one.addRoom('Attic');
    await eventually(() => expect(savedRooms()).toContain('Attic'));
    await untilSettled([one]);
    end();
    await eventually(() => expect(other.rooms()).toContain('Attic'));
  });
});

it('a phone that was opened as an alarm was made, and read the cloud too early, takes it off no lamp', async () => {
  // Reads are a third of that behind, which is more than an app needs to open.
  const slow = { ...hurried, settling: 6000 };
  const one = await startAndLogIn(undefined, slow);
  const other = await startAndLogIn(undefined, slow);
  for (const phone of [one, other]) await untilCurrent(phone);
  await other.putAway();

  const lamp = home.device('Kitchen lamp');
  const put = (id: number) =>
    cloud.devices.get(lamp.deviceId)!.command({
      type: 'routine',
      action: 'put',
      id: String(id),
      commands: 'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;',
    });
  const held = () => lamp.slots.map(({ id }) => id);
  const [alarm, stray] = [201, 230];
  for (const id of [alarm, stray]) await put(id);
  cloud.faults.add({ what: 'GET /settings', behind: slow.settling / 3 });
  one.store.dispatch(one.routineActions.addRoutine(wakeup([lamp.deviceId], { id: alarm })));
  await eventually(() => expect(account().settings.routines).toHaveLength(1));
  const again = await other.openAgain();
  again.connectDevices();

  // It tidies its lamps some time after its start.
  await vi.waitFor(() => expect(held()).not.toContain(stray), 60_000);
  await untilSettled([one, again]);
  expect(held()).toEqual([alarm]);
  expect(account().settings.routines).toHaveLength(1);
  for (const { store } of [one, again]) expect(Object.keys(store.getState().routines)).toEqual([`${alarm}`]);
});

it('news that are told again much later undo nothing', async () => {
  const [one, other] = await startBoth();
  const heard: unknown[] = [];
  one.socket.on('syncSettings', (news: unknown) => heard.push(news));
  other.addRoom('Cellar');
  await eventually(() => expect(one.rooms()).toContain('Cellar'));
  const [news] = heard;
  one.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  await untilSettled([one, other]);

  const before = heard.length;
  cloud.io.to(one.socket.id!).emit('syncSettings', news);
  await eventually(() => expect(heard.length).toBeGreaterThan(before));
  one.addRoom('Loft');
  await eventually(() => expect(savedRooms()).toContain('Loft'));
  expect(savedRooms()).toEqual(expect.arrayContaining(['Cellar', 'Attic']));
  for (const phone of [one, other]) await eventually(() => expect(phone.rooms()).toEqual(savedRooms()));
});

it('a phone that was put away in the moment of a change undoes nothing on waking that was done later', async () => {
  const [one, other] = await startBoth();
  const rename = ({ store, roomActions }: Phone, names: string[]) => {
    const rooms = store.getState().rooms.list;
    for (const [index, name] of names.entries())
      store.dispatch(roomActions.updateRoom({ ...rooms[index]!, name }));
  };
  // Of two names that were given in the same moment the same one holds in whatever order.
  const [first, later] = [
    ['Galley', 'Pantry'],
    ['Pantry', 'Galley'],
  ] as const;
  const begins = (rooms: string[], names: readonly string[]) => expect(rooms.slice(0, 2)).toEqual(names);
  one.road.block();
  rename(one, [...first]);
  await one.putAway();
  // The upload has left all the same, after the phone had stored its state for the last time.
  cloud.data.change(() => {
    for (const [index, name] of first.entries()) account().settings.rooms[index]!.name = name;
  });
  other.readEverything();
  await eventually(() => begins(other.rooms(), first));
  await sleep(2 * hurried.settling);
  rename(other, [...later]);
  await eventually(() => begins(savedRooms(), later));
  await untilSettled([other]);

  const again = await one.openAgain();
  await untilCurrent(again);
  await untilSettled([again, other]);
  for (const rooms of [savedRooms(), again.rooms(), other.rooms()]) begins(rooms, later);
});

const effect: Effect = { id: 150, label: 'Old', colors: ['#ff0000'], commands: 'c' };
const scenario: Effect = { id: 250, label: 'Guests', colors: [], commands: 'p 1000;', air_purifier: true };
const made: Effect = { ...effect, id: 151, label: 'New' };

it.each<[string, (phone: Phone) => Promise<unknown>]>([
  [
    'after a setting of the music, soon after a login,',
    async (phone) => {
      phone.store.dispatch(phone.musicSyncActions.updateAudioStreamSensitity('low'));
      const music = () => account().settings.configuration.music;
      await eventually(() => expect(music()).toMatchObject({ microphoneSensitivity: 'low' }));
      expect(await phone.changeEffects(() => made)).toBe(true);
      await untilSettled([phone]);
    },
  ],
  [
    'without a channel, on a phone that is closed before it has one again,',
    async (phone) => {
      phone.socket.disconnect();
      expect(await phone.changeEffects(() => made)).toBe(true);
      await phone.putAway();
    },
  ],
])('an effect that was made %s outlasts the next scene of another phone', async (_, make) => {
  Object.assign(account(), { effects: [effect, scenario] });
  const [one, other] = await startBoth();
  const effectsOf = (effects: readonly Effect[]) => effects.map(({ label }) => label);
  const shown = () => effectsOf(other.store.getState().effects.list);
  await eventually(() => expect(shown()).toEqual(['Old', 'Guests']));
  await make(one);
  other.store.dispatch({ type: 'effects/updateEffect', payload: { id: scenario.id, running_until: 1 } });
  await cloud.journal.waitFor(
    ({ what, body }) => what === 'publishEffects' && JSON.stringify(body).includes('until'),
  );
  await untilSettled([other]);
  expect(effectsOf(account().effects)).toEqual(['Old', 'Guests', 'New']);
  await eventually(() => expect(shown()).toEqual(['Old', 'Guests', 'New']));
});

it('a phone that wakes with the timers open ends no countdown that somebody has started anew', async () => {
  const lamps = home.devices.filter(({ record }) => record.productId.includes('.lighting.'));
  const timers = lamps.map(({ deviceId }, index) => timer(index + 1, `Timer ${index}`, deviceId));
  const [one, other] = await startBoth();
  for (const phone of [one, other]) phone.connectDevices();
  for (const each of timers) one.store.dispatch(one.timerActions.addTimer(each));
  const timersOf = ({ store }: Phone): Timer[] => Object.values(store.getState().timers);
  const counting = () => lamps.map(({ slots }) => slots.map(({ id }) => id));
  const all = timers.map(({ id }) => [id]);
  const startAll = async (phone: Phone) => {
    await eventually(() => expect(timersOf(phone)).toHaveLength(timers.length));
    for (const each of timersOf(phone)) await eventuallyStart(phone, each);
    expect(counting()).toEqual(all);
  };
  await startAll(one);
  const ends = timersOf(one).map(({ id, runningUntil }) => [id, runningUntil!] as const);
  await eventually(() =>
    expect(timersOf(other).map(({ runningUntil }) => runningUntil)).toEqual(ends.map(([, end]) => end)),
  );
  await untilSettled([one, other]);

  const notice = one.loseChannel();
  home.clock.advance(60_000);
  await eventually(() => expect(counting().flat()).toEqual([]));
  await startAll(other);
  await untilSettled([other]);
  const running = timersOf(other);
  // On waking, what was due comes before anything that the others have done.
  await Promise.all(ends.map(([id, end]) => one.endTimer(id, end)));
  notice();
  await sleep(2 * hurried.settling); // for what should not happen
  await untilSettled([one, other]);
  expect(counting()).toEqual(all);
  expect(timersOf(other)).toEqual(running);
  await eventually(() => expect(homeOf(one)).toEqual(homeInCloud()));
  expect(homeOf(other)).toEqual(homeInCloud());
});

it('a countdown that was started anew without the internet outlasts the end of the one before', async () => {
  const lamp = home.devices.find(({ record }) => record.productId.includes('.lighting.'))!;
  const [one, other] = await startBoth();
  for (const phone of [one, other]) phone.connectDevices();
  one.store.dispatch(one.timerActions.addTimer(timer(1, 'Tea', lamp.deviceId)));
  const teaOf = ({ store }: Phone): Timer => store.getState().timers[1]!;
  await eventuallyStart(one, teaOf(one));
  const end = teaOf(one).runningUntil!;
  await eventually(() => expect(teaOf(other)).toMatchObject({ runningUntil: end }));
  await untilSettled([one, other]);

  home.clock.advance(60_000);
  await eventually(() => expect(lamp.slots).toEqual([]));
  await untilCurrent(other); // the cloud tells it how late it is
  other.road.block();
  await eventuallyStart(other, teaOf(other));
  await one.endTimer(1, end);
  expect(teaOf(one).runningUntil).toBe(0);
  await untilSettled([one]);

  other.road.open();
  await eventually(() => expect(teaOf(one).runningUntil).toBe(teaOf(other).runningUntil));
  await untilSettled([one, other]);
  expect(teaOf(one).runningUntil).toBeGreaterThan(end);
  expect(lamp.slots).toMatchObject([{ id: 1 }]);
});

/** Its lamp may have yet to be found. */
const eventuallyStart = async (phone: Phone, timer: Timer) => {
  for (let isStarted = false; !isStarted; )
    isStarted = await phone.startTimer(timer).then(
      () => true,
      () => sleep(200, false),
    );
};
