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
  logInWithoutChannel,
  type Phone,
  shortTimeouts,
  startAndLogIn,
  startTwoPhones,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';
import { account, homeInCloud, homeOf, savedRooms } from './testing/wholeHome';

/** Ways to start a phone without a working live channel. Each also returns a function that restores the channel. */
const channelFailures: Record<string, () => Promise<[Phone, () => void]>> = {
  'is dead without the phone noticing': async () => {
    const phone = await startAndLogIn(undefined, shortTimeouts);
    await untilCurrent(phone);
    return [phone, phone.loseChannel()];
  },
  'has been refused since the app started': () => logInWithoutChannel(shortTimeouts),
};

describe.each(Object.entries(channelFailures))('a phone whose channel %s', (_, start) => {
  it.each([
    ['before', true],
    ['after', false],
  ])('keeps both rooms if it creates one %s another phone does', async (_, isFirst) => {
    const other = await startAndLogIn(undefined, shortTimeouts);
    await untilCurrent(other);
    const [one, restoreChannel] = await start();
    for (const [index, phone] of (isFirst ? [one, other] : [other, one]).entries()) {
      const name = `Room ${index}`;
      phone.addRoom(name);
      await eventually(() => expect(savedRooms()).toContain(name));
      await untilSettled([phone]);
    }
    const both = expect.arrayContaining(['Room 0', 'Room 1']);
    expect(savedRooms()).toEqual(both);
    restoreChannel();
    await eventually(() => expect(one.rooms()).toEqual(both));
    expect(savedRooms()).toEqual(both);
  });

  it('creates a room that the others see automatically once the channel is back', async () => {
    const other = await startAndLogIn(undefined, shortTimeouts);
    await untilCurrent(other);
    const [one, restoreChannel] = await start();
    one.addRoom('Attic');
    await eventually(() => expect(savedRooms()).toContain('Attic'));
    await untilSettled([one]);
    restoreChannel();
    await eventually(() => expect(other.rooms()).toContain('Attic'));
  });
});

it('a phone that read the cloud just before an alarm was saved does not remove the alarm from its lamp', async () => {
  // Responses are out of date by a third of `settling`, which is longer than an app takes to open.
  const slow = { ...shortTimeouts, settling: 6000 };
  const one = await startAndLogIn(undefined, slow);
  const other = await startAndLogIn(undefined, slow);
  for (const phone of [one, other]) await untilCurrent(phone);
  await other.shutDown();

  const lamp = home.device('Kitchen lamp');
  const put = (id: number) =>
    cloud.devices.get(lamp.deviceId)!.command({
      type: 'routine',
      action: 'put',
      id: String(id),
      commands: 'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;',
    });
  const slotIds = () => lamp.slots.map(({ id }) => id);
  const [alarm, stray] = [201, 230];
  for (const id of [alarm, stray]) await put(id);
  cloud.faults.add({ what: 'GET /settings', behind: slow.settling / 3 });
  one.store.dispatch(one.routineActions.addRoutine(wakeup([lamp.deviceId], { id: alarm })));
  await eventually(() => expect(account().settings.routines).toHaveLength(1));
  const again = await other.reopen();
  again.connectDevices();

  // The app cleans up its lamps some time after its start.
  await vi.waitFor(() => expect(slotIds()).not.toContain(stray), 60_000);
  await untilSettled([one, again]);
  expect(slotIds()).toEqual([alarm]);
  expect(account().settings.routines).toHaveLength(1);
  for (const { store } of [one, again]) expect(Object.keys(store.getState().routines)).toEqual([`${alarm}`]);
});

it('an event that is repeated much later undoes nothing', async () => {
  const [one, other] = await startTwoPhones();
  const received: unknown[] = [];
  one.socket.on('syncSettings', (event: unknown) => received.push(event));
  other.addRoom('Cellar');
  await eventually(() => expect(one.rooms()).toContain('Cellar'));
  const [event] = received;
  one.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  await untilSettled([one, other]);

  const before = received.length;
  cloud.io.to(one.socket.id!).emit('syncSettings', event);
  await eventually(() => expect(received.length).toBeGreaterThan(before));
  one.addRoom('Loft');
  await eventually(() => expect(savedRooms()).toContain('Loft'));
  expect(savedRooms()).toEqual(expect.arrayContaining(['Cellar', 'Attic']));
  for (const phone of [one, other]) await eventually(() => expect(phone.rooms()).toEqual(savedRooms()));
});

it('a phone that was closed during a change undoes no later changes when it is opened again', async () => {
  const [one, other] = await startTwoPhones();
  const rename = ({ store, roomActions }: Phone, names: string[]) => {
    const rooms = store.getState().rooms.list;
    for (const [index, name] of names.entries())
      store.dispatch(roomActions.updateRoom({ ...rooms[index]!, name }));
  };
  // If two changes had the same timestamp, the same name would always win, whichever came last. So both orders are
  // tested.
  const [first, later] = [
    ['Galley', 'Pantry'],
    ['Pantry', 'Galley'],
  ] as const;
  const expectFirstRooms = (rooms: string[], names: readonly string[]) =>
    expect(rooms.slice(0, 2)).toEqual(names);
  one.proxy.block();
  rename(one, [...first]);
  await one.shutDown();
  // Simulates an upload that was sent after the phone had stored its state for the last time.
  cloud.data.change(() => {
    for (const [index, name] of first.entries()) account().settings.rooms[index]!.name = name;
  });
  other.readEverything();
  await eventually(() => expectFirstRooms(other.rooms(), first));
  await sleep(2 * shortTimeouts.settling);
  rename(other, [...later]);
  await eventually(() => expectFirstRooms(savedRooms(), later));
  await untilSettled([other]);

  const again = await one.reopen();
  await untilCurrent(again);
  await untilSettled([again, other]);
  for (const rooms of [savedRooms(), again.rooms(), other.rooms()]) expectFirstRooms(rooms, later);
});

const effect: Effect = { id: 150, label: 'Old', colors: ['#ff0000'], commands: 'c' };
const scenario: Effect = { id: 250, label: 'Guests', colors: [], commands: 'p 1000;', air_purifier: true };
const made: Effect = { ...effect, id: 151, label: 'New' };

it.each<[string, (phone: Phone) => Promise<unknown>]>([
  [
    'soon after a login, following a change of the music settings,',
    async (phone) => {
      phone.store.dispatch(phone.musicSyncActions.updateAudioStreamSensitity('low'));
      const music = () => account().settings.configuration.music;
      await eventually(() => expect(music()).toMatchObject({ microphoneSensitivity: 'low' }));
      expect(await phone.changeEffects(() => made)).toBe(true);
      await untilSettled([phone]);
    },
  ],
  [
    'without a live channel, on a phone that is then closed,',
    async (phone) => {
      phone.socket.disconnect();
      expect(await phone.changeEffects(() => made)).toBe(true);
      await phone.shutDown();
    },
  ],
])('an effect that was created %s is kept when another phone starts a scene', async (_, make) => {
  Object.assign(account(), { effects: [effect, scenario] });
  const [one, other] = await startTwoPhones();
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

it('a phone that wakes with the timers open does not end a countdown that was restarted', async () => {
  const lamps = home.devices.filter(({ record }) => record.productId.includes('.lighting.'));
  const timers = lamps.map(({ deviceId }, index) => timer(index + 1, `Timer ${index}`, deviceId));
  const [one, other] = await startTwoPhones();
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

  const noticeLoss = one.loseChannel();
  home.clock.advance(60_000);
  await eventually(() => expect(counting().flat()).toEqual([]));
  await startAll(other);
  await untilSettled([other]);
  const running = timersOf(other);
  // After waking, a phone ends due timers before it learns of changes by others.
  await Promise.all(ends.map(([id, end]) => one.endTimer(id, end)));
  noticeLoss();
  await sleep(2 * shortTimeouts.settling); // in case a countdown is ended
  await untilSettled([one, other]);
  expect(counting()).toEqual(all);
  expect(timersOf(other)).toEqual(running);
  await eventually(() => expect(homeOf(one)).toEqual(homeInCloud()));
  expect(homeOf(other)).toEqual(homeInCloud());
});

it('a countdown that was restarted offline is not ended together with the previous one', async () => {
  const lamp = home.devices.find(({ record }) => record.productId.includes('.lighting.'))!;
  const [one, other] = await startTwoPhones();
  for (const phone of [one, other]) phone.connectDevices();
  one.store.dispatch(one.timerActions.addTimer(timer(1, 'Tea', lamp.deviceId)));
  const teaOf = ({ store }: Phone): Timer => store.getState().timers[1]!;
  await eventuallyStart(one, teaOf(one));
  const end = teaOf(one).runningUntil!;
  await eventually(() => expect(teaOf(other)).toMatchObject({ runningUntil: end }));
  await untilSettled([one, other]);

  home.clock.advance(60_000);
  await eventually(() => expect(lamp.slots).toEqual([]));
  await untilCurrent(other); // gets the cloud time
  other.proxy.block();
  await eventuallyStart(other, teaOf(other));
  await one.endTimer(1, end);
  expect(teaOf(one).runningUntil).toBe(0);
  await untilSettled([one]);

  other.proxy.open();
  await eventually(() => expect(teaOf(one).runningUntil).toBe(teaOf(other).runningUntil));
  await untilSettled([one, other]);
  expect(teaOf(one).runningUntil).toBeGreaterThan(end);
  expect(lamp.slots).toMatchObject([{ id: 1 }]);
});

/** Starts a timer. Retries until its lamp has been found. */
const eventuallyStart = async (phone: Phone, timer: Timer) => {
  for (let isStarted = false; !isStarted; )
    isStarted = await phone.startTimer(timer).then(
      () => true,
      () => sleep(200, false),
    );
};
