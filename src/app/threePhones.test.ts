import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { DeviceRef } from '#/devices/deviceRef';
import { account, changeEverything, deeds, furnish, type Kind, saveWithCloud } from './testing/busyPhone';
import { cloud, eventually, type Phone, startAndLogIn } from './testing/phonesOfOneCloud';

/** To try others by hand: SEED=7 npx vitest --project unit src/app/threePhones.test.ts */
const seed = Number(process.env.SEED ?? 35);
const random = createRandom(7919 * seed);
const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;

type Home = Record<Kind, Record<string, unknown>[]>;

/** Everything as it is compared: the order of lists says nothing, nor do times by some phone's clock. */
function tidy(home: Record<Kind, object>): Home {
  const tidied = Object.entries(home).map(([kind, records]) => {
    const list = Object.values(JSON.parse(JSON.stringify(records)) as object).map(
      ({ updatedAt: _, routinesRequireUpdateSince: __, devices, ...record }) => ({
        ...record,
        ...(devices && { devices: devices.map(({ localDeviceId }: DeviceRef) => localDeviceId).sort() }),
      }),
    );
    return [kind, list.sort((one, other) => JSON.stringify(one).localeCompare(JSON.stringify(other)))];
  });
  return Object.fromEntries(tidied);
}

function homeOf(phone: Phone): Home {
  const { rooms, deviceGroups, effects, ...state } = phone.store.getState();
  const { routines, timers, automations, devices } = state;
  const lists = { rooms: rooms.list, deviceGroups: deviceGroups.list, effects: effects.list };
  return tidy({ ...lists, routines, timers, automations, devices });
}

function homeInCloud(): Home {
  const { settings, effects } = account();
  const { configuration: _, ...lists } = settings;
  return tidy({ ...lists, effects });
}

it(`three phones that were without the cloud lose nothing when it is back (seed ${seed})`, async () => {
  furnish();
  const phones = [await startAndLogIn(), await startAndLogIn(), await startAndLogIn()];
  const names = ['A', 'B', 'C'];
  for (const [index, phone] of phones.entries()) {
    phone.connectionTimes.uploadRest = 2000;
    phone.road.block();
    await eventually(() => expect(phone.socket.connected).toBe(false));
    changeEverything(phone, names[index]!, pick);
  }

  const meet = cloud.faults.meet.bind(cloud.faults);
  cloud.faults.meet = async (what) => {
    if (what.includes(' /')) await sleep(5000 * random());
    return meet(what);
  };
  for (const phone of phones) phone.road.open();
  await Promise.all(phones.map((phone, index) => saveWithCloud(phone, names[index]!, () => sleep(1000))));
  await sleep(30_000);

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
}, 120_000);
