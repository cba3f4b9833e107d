import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { addSharedRecords, changeEverything, changes, saveWithCloud } from './testing/changeEverything';
import { doRandomAction } from './testing/doRandomAction';
import { factsOf, Ledger } from './testing/Ledger';
import type { Kind } from './testing/normalizeHome';
import { cloud, eventually, home, type Phone, startAndLogIn, untilSettled } from './testing/phonesOfOneCloud';
import { homeInCloud, homeOf } from './testing/wholeHome';

/** To run this with another seed: SEED=7 npx vitest --project unit src/app/threePhones.test.ts */
const seed = Number(process.env.SEED ?? 35);
const random = createRandom(7919 * seed);
const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
const names = ['A', 'B', 'C'];

// Some lamps store hours in UTC, which are compared with the hours of the routines.
vi.stubEnv('TZ', 'UTC');

it(`three phones that could not reach the cloud lose no changes once they can (seed ${seed})`, async () => {
  addSharedRecords();
  const settling = 6000;
  const times = { settling, uploadRest: 800 };
  const phones: Phone[] = [];
  for (const _ of names) phones.push(await startAndLogIn(undefined, times));
  for (const [index, phone] of phones.entries()) {
    phone.proxy.block();
    await eventually(() => expect(phone.socket.connected).toBe(false));
    changeEverything(phone, names[index]!, pick);
  }

  const applyTo = cloud.faults.applyTo.bind(cloud.faults);
  cloud.faults.applyTo = async (what) => {
    if (what.includes(' /')) await sleep((settling / 3) * random());
    return applyTo(what);
  };
  for (const phone of phones) phone.proxy.open();
  await Promise.all(phones.map((phone, index) => saveWithCloud(phone, names[index]!, () => sleep(1000))));
  await untilSettled(phones);

  const home = homeInCloud();
  for (const phone of phones) expect(homeOf(phone)).toEqual(home);

  const { created, removed, renamed, moved, memberships } = changes;
  const find = (key: string) => {
    const [kind, id] = key.split('/') as [Kind, string];
    return home[kind].find((record) => String(record.id ?? record.localDeviceId) === id);
  };
  const isNew = (record: { name?: unknown } | undefined) => String(record?.name).endsWith(' new');
  const namesIn = (kind: Kind) => home[kind].map(({ name, label }) => name ?? label);
  for (const [kind, name] of created)
    expect([kind, ...namesIn(kind).filter((other) => other === name)]).toEqual([kind, name]);
  // The number of a removed record may belong to a new one by now.
  expect([...removed].filter((key) => find(key) && !isNew(find(key)))).toEqual([]);
  for (const [key, given] of renamed) if (!removed.has(key)) expect(given).toContain(find(key)?.name);
  for (const [device, targets] of moved) {
    const rooms = home.rooms.filter(({ devices }) => (devices as string[]).includes(device));
    const isRoomGone = targets.some((id) => removed.has(`rooms/${id}`));
    expect(rooms.length).toBeLessThanOrEqual(1);
    if (!isRoomGone) expect(targets).toContain(rooms[0]?.id);
  }
  for (const [key, isIn] of memberships) {
    const [group, device] = key.split('/') as [string, string];
    const found = find(`deviceGroups/${group}`);
    if (found) expect([key, (found.devices as string[]).includes(device)]).toEqual([key, isIn]);
  }
}, 240_000);

/** The slots of each device: its routines with time, days and brightness, and its running timers. */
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

/** The commands that changed the devices' slots, as lines of the log. */
const getSlotCommands = (): string[] =>
  home.devices.flatMap(({ deviceId, journal }) =>
    journal.list('routine').flatMap(({ at, via, body }) => {
      const { action, id, commands = '' } = body as Record<string, string>;
      return id
        ? `${at % 1_000_000} ${deviceId} receives ${action} ${id} ${commands.slice(0, 12)} (${via})`
        : [];
    }),
  );

function expectedSlots() {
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

/** The access token of each device. */
const keysOfDevices = () =>
  Object.fromEntries(home.devices.map(({ deviceId, record }) => [deviceId, record.accessToken]));
const keysInCloud = () =>
  Object.fromEntries(
    homeInCloud().devices.map(({ localDeviceId, accessToken }) => [localDeviceId, accessToken]),
  );

it(`three phones that sleep now and then undo no later changes (seed ${seed})`, async () => {
  const settling = 3000;
  const times = { settling, uploadRest: 400, gathering: 20 };
  const phones = new Map<string, Phone>();
  // In the app, a phone notices a dead channel after 45 seconds, which is three times the settling time.
  Object.assign(cloud.io.engine.opts, { pingInterval: (5 / 3) * settling, pingTimeout: (4 / 3) * settling });
  cloud.data.change(addSharedRecords);
  await cloud.data.saved();
  for (const name of names) phones.set(name, await startAndLogIn(undefined, times));
  for (const phone of phones.values()) phone.connectDevices();

  const ledger = new Ledger(factsOf(homeInCloud()), 1.3 * settling);
  const change = cloud.data.change.bind(cloud.data);
  cloud.data.change = (edit) => {
    change(edit);
    ledger.recordCloudState(factsOf(homeInCloud()));
  };
  const applyTo = cloud.faults.applyTo.bind(cloud.faults);
  const chance = createRandom(104_729 * seed);
  let hasFaults = true;
  cloud.faults.applyTo = async (what) => {
    const isEvent = !what.includes(' /');
    if (!isEvent) await sleep((settling / 3) * chance());
    if (!hasFaults) return applyTo(what);
    // Some events are repeated, up to twice the settling time later. In the app, that is 30 seconds.
    if (isEvent) return { what, again: chance() < 0.2 ? 2 * settling * chance() : 0 };
    const without = chance() < 0.3 ? ['automations'] : [];
    const columns = { duration: chance() < 0.5 ? null : 0 };
    const behind = (settling / 3) * chance();
    return (await applyTo(what)) ?? { what, behind, isSparse: chance() < 0.3, without, columns };
  };

  let count = 0;
  const choices = { pick, uniqueName: () => `${++count} new`, number: () => 1 + (++count % 99) };
  const closed = new Map<string, Phone>();
  const log: string[] = [];
  const addLog = (user: string, what: string) => log.push(`${Date.now() % 1_000_000} ${user} ${what}`);
  /** Logs what the phone reads and saves, to help explain a failed run. */
  const logSyncs = (user: string, { cloudService }: Phone) => {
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
      const requestedAt = Date.now() % 1_000_000;
      const settings = await syncDataFromCloud(...given);
      addLog(user, `reads since ${requestedAt} ${describe(settings)}`);
      return settings;
    };
    cloudService.syncDataToCloud = async (token, settings, tag) => {
      addLog(user, `saves ${tag} ${describe(settings)}`);
      const answer = await syncDataToCloud(token, settings, tag);
      addLog(user, 'has saved');
      return answer;
    };
  };
  for (const [user, phone] of phones) logSyncs(user, phone);
  const reopenApp = async (user: string) => {
    addLog(user, 'opens the app');
    const phone = await closed.get(user)!.reopen();
    closed.delete(user);
    logSyncs(user, phone);
    phone.connectDevices();
    phones.set(user, phone);
  };
  /** The user whose phone currently reaches its lamps, but not the cloud. */
  let offlineUser: string | undefined;
  const loseCloud = async (user: string) => {
    const { proxy } = phones.get(user)!;
    addLog(user, 'cannot reach the cloud');
    offlineUser = user;
    proxy.block();
    await sleep(pick([2, 5, 8]) * settling);
    proxy.open();
    offlineUser = undefined;
    addLog(user, 'can reach the cloud again');
  };
  let untilBack: Promise<void> | undefined;
  for (const end = Date.now() + 35_000; Date.now() < end; ) {
    const user = pick(names);
    if (closed.has(user)) await reopenApp(user);
    else {
      const phone = phones.get(user)!;
      if (!offlineUser && random() < 0.2) untilBack = loseCloud(user);
      if (random() < 0.2 && phone.socket.connected) {
        addLog(user, 'has a dead channel');
        phone.loseChannel();
      }
      for (let actions = pick([1, 1, 2, 3]); actions > 0; actions--)
        addLog(user, await doRandomAction(phone, user, choices, ledger, offlineUser === user));
      if (random() < 0.5 && offlineUser !== user) {
        await sleep(pick([0, 50, 300, 1000, 2000]));
        addLog(user, 'closes the app');
        ledger.recordClosing(user, phone.hasUnsavedChanges());
        closed.set(user, phone);
        await phone.shutDown();
      }
    }
    await sleep(pick([0, 0, 300, 1000, settling, 2 * settling]));
  }
  await untilBack;
  for (const user of closed.keys()) await reopenApp(user);
  await sleep(2 * settling); // for the last repeated events
  // A phone that was closed during a save hasn't notified the others. They may also have outdated automations, because
  // the cloud's responses sometimes lacked the automations.
  hasFaults = false;
  for (const phone of phones.values()) phone.readEverything();
  try {
    await untilSettled(phones.values());
    await vi.waitFor(() => {
      const inCloud = homeInCloud();
      for (const phone of phones.values()) expect(homeOf(phone)).toEqual(inCloud);
      expect(slots()).toEqual(expectedSlots());
      expect(keysInCloud()).toEqual(keysOfDevices());
    });
    expect(ledger.findFaults(factsOf(homeInCloud()))).toEqual([]);
  } catch (error) {
    console.log([...log, ...getSlotCommands()].sort().join('\n'));
    throw error;
  }
}, 240_000);
