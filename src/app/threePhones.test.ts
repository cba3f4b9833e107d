import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { doAnything } from './testing/anyDeed';
import { changeEverything, deeds, furnish, saveWithCloud } from './testing/busyPhone';
import { factsOf, Ledger } from './testing/Ledger';
import { cloud, eventually, home, type Phone, startAndLogIn, untilSettled } from './testing/phonesOfOneCloud';
import type { Kind } from './testing/tidyHome';
import { homeInCloud, homeOf } from './testing/wholeHome';

/** To try others by hand: SEED=7 npx vitest --project unit src/app/threePhones.test.ts */
const seed = Number(process.env.SEED ?? 35);
const random = createRandom(7919 * seed);
const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
const names = ['A', 'B', 'C'];

// Some lamps keep UTC, and the hours in their slots are held against those of the routines.
vi.stubEnv('TZ', 'UTC');

it(`three phones that were without the cloud lose nothing when it is back (seed ${seed})`, async () => {
  furnish();
  const settling = 6000;
  const times = { settling, uploadRest: 800 };
  const phones: Phone[] = [];
  for (const _ of names) phones.push(await startAndLogIn(undefined, times));
  for (const [index, phone] of phones.entries()) {
    phone.road.block();
    await eventually(() => expect(phone.socket.connected).toBe(false));
    changeEverything(phone, names[index]!, pick);
  }

  const meet = cloud.faults.meet.bind(cloud.faults);
  cloud.faults.meet = async (what) => {
    if (what.includes(' /')) await sleep((settling / 3) * random());
    return meet(what);
  };
  for (const phone of phones) phone.road.open();
  await Promise.all(phones.map((phone, index) => saveWithCloud(phone, names[index]!, () => sleep(1000))));
  await untilSettled(phones);

  const home = homeInCloud();
  for (const phone of phones) expect(homeOf(phone)).toEqual(home);

  const { made, removed, renamed, moved, ticked } = deeds;
  const find = (key: string) => {
    const [kind, id] = key.split('/') as [Kind, string];
    return home[kind].find((record) => String(record.id ?? record.localDeviceId) === id);
  };
  const isNew = (record: { name?: unknown } | undefined) => String(record?.name).endsWith(' new');
  const namesIn = (kind: Kind) => home[kind].map(({ name, label }) => name ?? label);
  for (const [kind, name] of made)
    expect([kind, ...namesIn(kind).filter((other) => other === name)]).toEqual([kind, name]);
  // Its number may have gone to a new record.
  expect([...removed].filter((key) => find(key) && !isNew(find(key)))).toEqual([]);
  for (const [key, given] of renamed) if (!removed.has(key)) expect(given).toContain(find(key)?.name);
  for (const [device, targets] of moved) {
    const rooms = home.rooms.filter(({ devices }) => (devices as string[]).includes(device));
    const isRoomGone = targets.some((id) => removed.has(`rooms/${id}`));
    expect(rooms.length).toBeLessThanOrEqual(1);
    if (!isRoomGone) expect(targets).toContain(rooms[0]?.id);
  }
  for (const [key, isIn] of ticked) {
    const [group, device] = key.split('/') as [string, string];
    const found = find(`deviceGroups/${group}`);
    if (found) expect([key, (found.devices as string[]).includes(device)]).toEqual([key, isIn]);
  }
}, 240_000);

/** By device, its routines with their time, days and light, and the timers that run. */
const slots = () =>
  Object.fromEntries(
    home.devices.map(({ deviceId, slots }) => [
      deviceId,
      slots
        .map(({ id, commands }) =>
          describeSlot(id, /^C (\d+) (\d+) \S+ \S+ ([\d,]+);.*gbr (\d+)/.exec(commands)),
        )
        .sort(),
    ]),
  );

function describeSlot(id: number, given?: readonly unknown[] | null) {
  const [, minute, hour, days, light] = given ?? [];
  return id > 200 ? `${id} at ${hour}:${minute} on ${days} ${light}` : `${id}`;
}

/** What the devices were told about their slots, as lines of the log. */
const ordersToDevices = (): string[] =>
  home.devices.flatMap(({ deviceId, journal }) =>
    journal.list('routine').flatMap(({ at, via, body }) => {
      const { action, id, commands = '' } = body as Record<string, string>;
      return id
        ? `${at % 1_000_000} ${deviceId} hears ${action} ${id} ${commands.slice(0, 12)} (${via})`
        : [];
    }),
  );

function wantedSlots() {
  const { routines, timers } = homeInCloud() as unknown as { routines: Routine[]; timers: Timer[] };
  return Object.fromEntries(
    home.devices.map(({ deviceId }) => [
      deviceId,
      [
        ...timers
          .filter(({ runningUntil, savedDevices }) => runningUntil && savedDevices?.includes(deviceId))
          .map(({ id }) => describeSlot(id)),
        ...routines
          .filter(({ tasks }) => tasks[0]!.devices.includes(deviceId))
          .map(({ id, dayOfWeek, hour, minute, tasks }) => {
            // Devices count the days from 0.
            const days = dayOfWeek.map((day) => day - 1);
            const light = Math.floor(tasks[0]!.lampTask!.brightness! * 2.55);
            return describeSlot(id, [0, minute, hour, days, light]);
          }),
      ].sort(),
    ]),
  );
}

/** By device, the key under which it can be driven. */
const keysOfDevices = () =>
  Object.fromEntries(home.devices.map(({ deviceId, record }) => [deviceId, record.accessToken]));
const keysInCloud = () =>
  Object.fromEntries(
    homeInCloud().devices.map(({ localDeviceId, accessToken }) => [localDeviceId, accessToken]),
  );

it(`three phones that sleep now and then undo nothing that was done later (seed ${seed})`, async () => {
  const settling = 3000;
  const times = { settling, uploadRest: 400, gathering: 20 };
  const phones = new Map<string, Phone>();
  // A phone notices after 45 seconds that its channel is dead, which is three times the settling.
  Object.assign(cloud.io.engine.opts, { pingInterval: (5 / 3) * settling, pingTimeout: (4 / 3) * settling });
  cloud.data.change(furnish);
  await cloud.data.saved();
  for (const name of names) phones.set(name, await startAndLogIn(undefined, times));
  for (const phone of phones.values()) phone.connectDevices();

  const ledger = new Ledger(factsOf(homeInCloud()), 1.3 * settling);
  const change = cloud.data.change.bind(cloud.data);
  cloud.data.change = (edit) => {
    change(edit);
    ledger.lookAtCloud(factsOf(homeInCloud()));
  };
  const meet = cloud.faults.meet.bind(cloud.faults);
  const chance = createRandom(104_729 * seed);
  let isSparing = true;
  cloud.faults.meet = async (what) => {
    const isEvent = !what.includes(' /');
    if (!isEvent) await sleep((settling / 3) * chance());
    if (!isSparing) return meet(what);
    // Some come once more, up to 30 seconds later.
    if (isEvent) return { what, again: chance() < 0.2 ? 2 * settling * chance() : 0 };
    const without = chance() < 0.3 ? ['automations'] : [];
    const columns = { duration: chance() < 0.5 ? null : 0 };
    const behind = (settling / 3) * chance();
    return (await meet(what)) ?? { what, behind, isSparse: chance() < 0.3, without, columns };
  };

  let count = 0;
  const choices = { pick, fresh: () => `${++count} new`, number: () => 1 + (++count % 99) };
  const asleep = new Map<string, Phone>();
  const log: string[] = [];
  const tell = (who: string, what: string) => log.push(`${Date.now() % 1_000_000} ${who} ${what}`);
  /** What the phone reads and saves, for whoever has to understand a red run. */
  const watch = (who: string, { cloudService }: Phone) => {
    const { syncDataFromCloud, syncDataToCloud } = cloudService;
    const describe = ({ timers = [], routines = [], devices = [] }: SettingsPart) =>
      [
        timers.map(({ duration }) => duration),
        routines.map(({ id, hour, minute }) => `${id} ${hour}:${minute}`),
        devices.map(({ name }) => name),
      ]
        .map((values) => values.join(','))
        .join(' | ');
    cloudService.syncDataFromCloud = async (...given) => {
      const askedAt = Date.now() % 1_000_000;
      const settings = await syncDataFromCloud(...given);
      tell(who, `reads since ${askedAt} ${describe(settings)}`);
      return settings;
    };
    cloudService.syncDataToCloud = async (token, settings, tag) => {
      tell(who, `saves ${tag} ${describe(settings)}`);
      const answer = await syncDataToCloud(token, settings, tag);
      tell(who, 'has saved');
      return answer;
    };
  };
  for (const [who, phone] of phones) watch(who, phone);
  const wake = async (who: string) => {
    tell(who, 'wakes');
    const phone = await asleep.get(who)!.openAgain();
    asleep.delete(who);
    watch(who, phone);
    phone.connectDevices();
    phones.set(who, phone);
  };
  /** For a while, this one reaches its lamps and not the cloud. */
  let alone: string | undefined;
  const loseCloud = async (who: string) => {
    const { road } = phones.get(who)!;
    tell(who, 'has no cloud');
    alone = who;
    road.block();
    await sleep(pick([2, 5, 8]) * settling);
    road.open();
    alone = undefined;
    tell(who, 'has the cloud again');
  };
  let untilBack: Promise<void> | undefined;
  for (const end = Date.now() + 35_000; Date.now() < end; ) {
    const who = pick(names);
    if (asleep.has(who)) await wake(who);
    else {
      const phone = phones.get(who)!;
      if (!alone && random() < 0.2) untilBack = loseCloud(who);
      if (random() < 0.2 && phone.socket.connected) {
        tell(who, 'has a dead channel');
        phone.loseChannel();
      }
      for (let deeds = pick([1, 1, 2, 3]); deeds > 0; deeds--)
        tell(who, await doAnything(phone, who, choices, ledger, alone === who));
      if (random() < 0.5 && alone !== who) {
        await sleep(pick([0, 50, 300, 1000, 2000]));
        tell(who, 'is put away');
        ledger.noteAway(who, phone.hasUnsavedChanges());
        asleep.set(who, phone);
        await phone.putAway();
      }
    }
    await sleep(pick([0, 0, 300, 1000, settling, 2 * settling]));
  }
  await untilBack;
  for (const who of asleep.keys()) await wake(who);
  await sleep(2 * settling); // the last events that come once more
  // What somebody saved in the moment in which his phone was put away, nobody has told the others, and
  // automations that a cloud doesn't name may still be there.
  isSparing = false;
  for (const phone of phones.values()) phone.readEverything();
  try {
    await untilSettled(phones.values());
    await vi.waitFor(() => {
      const inCloud = homeInCloud();
      for (const phone of phones.values()) expect(homeOf(phone)).toEqual(inCloud);
      expect(slots()).toEqual(wantedSlots());
      expect(keysInCloud()).toEqual(keysOfDevices());
    });
    expect(ledger.findFaults(factsOf(homeInCloud()))).toEqual([]);
  } catch (error) {
    console.log([...log, ...ordersToDevices()].sort().join('\n'));
    throw error;
  }
}, 240_000);
