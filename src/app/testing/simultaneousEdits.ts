import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import type { Automation } from '#/devices/schedules/automation';
import { delayRequests } from './cloudTroubles';
import { createAutomation, createEffect } from './newRecords';
import {
  accountInCloud,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './phonesOfOneCloud';

/** When Alice and Bob edit each record, in milliseconds. The result could depend on the exact timing. */
const EDIT_TIMES = [
  { alice: 80, bob: 0 },
  { alice: 60, bob: 0 },
  { alice: 40, bob: 0 },
  { alice: 20, bob: 0 },
  { alice: 0, bob: 0 },
  { alice: 0, bob: 20 },
  { alice: 0, bob: 40 },
  { alice: 0, bob: 60 },
  { alice: 0, bob: 80 },
  { alice: 0, bob: 100 },
];

/** The fields that each user changes in all records. */
interface Edits<Record> {
  alice: Partial<Record>;
  bob: Partial<Record>;
}

/**
 * Lets Alice and Bob edit ten automations, each at almost the same time. Returns the final automations: those in the
 * cloud, and those on both phones.
 */
export async function editTenAutomations({ alice, bob }: Edits<Automation>): Promise<Automation[]> {
  const ids = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j'];
  Object.assign(settingsInCloud(), { automations: ids.map(createAutomation) });
  const phones = await startTwoPhones(shortTimeouts);
  const [alicesPhone, bobsPhone] = phones;

  await editEach(ids, {
    alice: (id) => alicesPhone.saveAutomation(id, (stored) => ({ ...stored!, ...alice })),
    bob: (id) => bobsPhone.saveAutomation(id, (stored) => ({ ...stored!, ...bob })),
  });
  await untilSynced(...phones);

  const automationsOn = ({ store }: Phone) => Object.values(store.getState().automations);
  const versions = [settingsInCloud().automations as Automation[], ...phones.map(automationsOn)];
  return joinVersions(versions, ids);
}

/**
 * Lets Alice and Bob edit ten effects, each at almost the same time. Returns the final effects: those in the cloud, and
 * those on both phones.
 */
export async function editTenEffects({ alice, bob }: Edits<Effect>): Promise<Effect[]> {
  const ids = [150, 151, 152, 153, 154, 155, 156, 157, 158, 159]; // no built-in effect's
  accountInCloud().effects = ids.map((id) => createEffect(id, 'Old'));
  const phones = await startTwoPhones(shortTimeouts);
  const [alicesPhone, bobsPhone] = phones;
  for (const phone of phones) await expect.poll(phone.effects).toHaveLength(ids.length);

  await editEach(ids, {
    alice: (id) => editEffect(alicesPhone, id, alice),
    bob: (id) => editEffect(bobsPhone, id, bob),
  });
  await untilSynced(...phones);

  const effectsOn = ({ store }: Phone) => store.getState().effects.list;
  return joinVersions([accountInCloud().effects as Effect[], ...phones.map(effectsOn)], ids);
}

/** Changes an effect as the app's editor does, which saves only the fields that the user has changed. */
function editEffect(phone: Phone, id: number, change: Partial<Effect>): Promise<boolean> {
  const opened = phone.store.getState().effects.list.find((effect) => effect.id === id)!;
  const edited = { ...opened, ...change };
  return phone.changeEffects((effects) => phone.mergeEffect(id, opened, edited, effects));
}

/**
 * Lets both users edit the records one after the other. They edit each record within 100 ms, while their requests to the
 * cloud take 100 ms and 40 ms in turn. So the requests overlap, and a fast one can overtake the slow one before it.
 */
async function editEach<Id>(
  ids: readonly Id[],
  edit: Record<'alice' | 'bob', (id: Id) => unknown>,
): Promise<void> {
  let requests = 0;
  delayRequests(() => (requests++ % 2 === 0 ? 100 : 40));
  for (const [index, times] of EDIT_TIMES.entries()) {
    const id = ids[index]!;
    const editByAlice = sleep(times.alice).then(() => edit.alice(id));
    const editByBob = sleep(times.bob).then(() => edit.bob(id));
    await Promise.all([editByAlice, editByBob]);
  }
}

/** Returns the records of all versions. Throws if a version has other records, or in another order. */
function joinVersions<Record extends { id: unknown }>(
  versions: readonly Record[][],
  ids: readonly unknown[],
): Record[] {
  for (const version of versions) expect(version.map(({ id }) => id)).toEqual(ids);
  return versions.flat();
}
