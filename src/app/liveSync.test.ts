import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import type { Automation } from '#/devices/schedules/automation';
import {
  cloud,
  eventually,
  home,
  type Phone,
  shortTimeouts,
  startAndLogIn,
  startTwoPhones,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';
import { account, savedRooms } from './testing/wholeHome';

it('a phone that changes its network receives others’ changes again at once', async () => {
  const [one, other] = await startTwoPhones();
  one.loseChannel();
  one.phone.setNetwork({ type: 'cellular' });
  other.addRoom('Attic');
  // Without the change of network, the phone would notice the dead channel only after 45 seconds.
  await eventually(() => expect(one.rooms()).toContain('Attic'));
});

it('others see a change within 0.3 seconds if the cloud responds within 50 milliseconds', async () => {
  const [one, other] = await startTwoPhones();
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
  // Phones and cloud run in this process. Only its idle and computing time counts, whatever else the machine does.
  expect(Math.min(...waited)).toBeLessThan(300);
});

it('idle phones send no requests to the cloud', async () => {
  const phones = await startTwoPhones();
  phones[0].addRoom('Attic');
  await eventually(() => expect(phones[1].rooms()).toContain('Attic'));
  await untilSettled(phones);
  cloud.journal.clear();
  await sleep(3 * shortTimeouts.settling);
  expect(cloud.journal.list().map(({ what }) => what)).toEqual([]);
});

it('rooms created on one phone can be renamed on both in turn, without delay', async () => {
  const [one, other] = await startTwoPhones();
  // If two changes had the same timestamp, chance would decide which one wins. With several rooms, this test can't pass
  // by luck.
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

it('a routine for sixty lamps causes at most three uploads of the home', async () => {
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

it('rooms created in the same second have the same order everywhere', async () => {
  const phones = await startTwoPhones();
  for (let round = 0; round < 5; round++) {
    for (const [index, phone] of phones.entries()) phone.addRoom(`${round} of ${index}`);
    await sleep(100);
  }
  await untilSettled(phones);
  expect(savedRooms()).toHaveLength(10 + cloud.household.rooms.length);
  for (const phone of phones) expect(phone.rooms()).toEqual(savedRooms());
});

it('an edited automation keeps its position, even if the cloud notifies phones before it responds', async () => {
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
  const phones = await startTwoPhones();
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
