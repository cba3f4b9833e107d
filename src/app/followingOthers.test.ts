import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import type { Automation } from '#/devices/schedules/automation';
import {
  cloud,
  eventually,
  home,
  hurried,
  type Phone,
  startAndLogIn,
  startBoth,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';
import { account, savedRooms } from './testing/wholeHome';

it('a phone that changes its network hears the others again at once', async () => {
  const [one, other] = await startBoth();
  one.loseChannel();
  one.phone.setNetwork({ type: 'cellular' });
  other.addRoom('Attic');
  // By itself it would notice after 45 seconds.
  await eventually(() => expect(one.rooms()).toContain('Attic'));
});

it('others see a change within 0.3 seconds where the cloud answers in 50 milliseconds', async () => {
  const [one, other] = await startBoth();
  cloud.faults.add({ what: '* /*', delay: 50 });
  const waited: number[] = [];
  for (let attempt = 0; attempt < 5; attempt++) {
    await untilSettled([one]);
    const [loop, processor] = [performance.eventLoopUtilization(), process.cpuUsage()];
    const isSeen = new Promise<void>((resolve) => {
      const stop = other.store.subscribe(() => {
        if (!other.rooms().includes(`Attic ${attempt}`)) return;
        stop();
        resolve();
      });
    });
    one.addRoom(`Attic ${attempt}`);
    await isSeen;
    const { user, system } = process.cpuUsage(processor);
    waited.push(performance.eventLoopUtilization(loop).idle + (user + system) / 1000);
  }
  // Phones and cloud are one process: what it waits and computes counts, and not what else the machine does.
  expect(Math.min(...waited)).toBeLessThan(300);
});

it('phones on which nothing is done ask the cloud for nothing', async () => {
  const phones = await startBoth();
  phones[0].addRoom('Attic');
  await eventually(() => expect(phones[1].rooms()).toContain('Attic'));
  await untilSettled(phones);
  cloud.journal.clear();
  await sleep(3 * hurried.settling);
  expect(cloud.journal.list().map(({ what }) => what)).toEqual([]);
});

it('what one phone has made can be changed in turns on both, at once', async () => {
  const [one, other] = await startBoth();
  // Of two versions from one moment the same one holds everywhere, whichever that is: so there are several.
  const names = ['a', 'b', 'c', 'd', 'e', 'f'];
  for (const name of names) one.addRoom(name);
  const rename = ({ store, roomActions }: Phone, mark: string) => {
    const rooms = store.getState().rooms.list.filter(({ id }) => names.includes(id));
    for (const room of rooms) store.dispatch(roomActions.updateRoom({ ...room, name: `${room.id}${mark}` }));
  };
  await eventually(() => expect(other.rooms()).toEqual(expect.arrayContaining(names)));
  for (const [index, phone] of [other, one, other, one].entries()) {
    rename(phone, `${index}`);
    const renamed = names.map((name) => `${name}${index}`);
    for (const each of [one, other])
      await eventually(() => expect(each.rooms()).toEqual(expect.arrayContaining(renamed)));
  }
  await untilSettled([one, other]);
  expect(savedRooms()).toEqual(expect.arrayContaining(names.map((name) => `${name}3`)));
});

it('a routine for sixty lamps uploads the home three times at most', async () => {
  const kind = {
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  };
  const lamps = await Promise.all(
    Array.from({ length: 60 }, (_, index) => home.addDevice({ name: `Lamp ${index}`, ...kind })),
  );
  const phone: Phone = await startAndLogIn(undefined, { uploadRest: 2000, settling: 4000 });
  phone.connectDevices();
  const isReached = ({ deviceId }: (typeof lamps)[number]) =>
    phone.connectionOf(deviceId)?.status === 'connected';
  await eventually(() => expect(lamps.filter(isReached)).toHaveLength(lamps.length));
  await untilCurrent(phone);
  await untilSettled([phone]);
  cloud.journal.clear();
  const routine = wakeup(lamps.map(({ deviceId }) => deviceId));
  phone.store.dispatch(phone.routineActions.addRoutine(routine));
  phone.routineState.addRoutineToAllDevices(routine, []);
  await eventually(() => expect(lamps.filter(({ slots }) => slots.length === 0)).toEqual([]));
  await untilSettled([phone]);
  expect(cloud.journal.list('POST /settings').length).toBeLessThanOrEqual(3);
  expect(account().settings.routines).toHaveLength(1);
});

it('rooms that are made in the same second stand in the same order everywhere', async () => {
  const phones = await startBoth();
  for (let round = 0; round < 5; round++) {
    for (const [index, phone] of phones.entries()) phone.addRoom(`${round} of ${index}`);
    await sleep(100);
  }
  await untilSettled(phones);
  expect(savedRooms()).toHaveLength(10 + cloud.household.rooms.length);
  for (const phone of phones) expect(phone.rooms()).toEqual(savedRooms());
});

it('an edited automation keeps its place, also where the cloud tells the phones before it answers', async () => {
  const automation = (id: string): Automation => ({
    id,
    name: id,
    isEnabled: true,
    triggers: [],
    actions: [],
    conditions: [],
  });
  const ids = ['a', 'b', 'c'];
  Object.assign(account().settings, { automations: ids.map(automation) });
  const phones = await startBoth();
  const change = cloud.data.change.bind(cloud.data);
  cloud.data.change = (edit) => {
    const before = account().settings.automations;
    change(edit);
    const { smoId, settings } = account();
    if (settings.automations !== before)
      cloud.io.to(smoId).emit('syncSettings', { automations: settings.automations });
  };
  await phones[0].saveAutomation('b', (stored) => stored && { ...stored, name: 'Edited' });
  await untilSettled(phones);
  expect(account().settings.automations.map(({ id }) => id)).toEqual(ids);
  for (const { store } of phones)
    expect(Object.values(store.getState().automations).map(({ name }) => name)).toEqual(['a', 'Edited', 'c']);
});
