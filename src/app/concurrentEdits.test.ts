import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import { letCloudNotifyPhonesFirst } from './testing/cloudTroubles';
import { createAutomation, createEffect } from './testing/newRecords';
import { letRequestsOvertakeEachOther } from './testing/overtakingRequests';
import {
  accountInCloud,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

// Alice and Bob edit different fields of the same record at almost the same time. Each test repeats this with ten records,
// and another delay for each.

/** The time from Alice's edit to Bob's, in milliseconds. If it is negative, Bob edits the record first. */
const DELAYS = [-80, -60, -40, -20, 0, 20, 40, 60, 80, 100];

it('an automation keeps Alice’s new name and Bob’s new sound setting', async () => {
  const ids = DELAYS.map((delay) => `Delay of ${delay} ms`);
  Object.assign(settingsInCloud(), { automations: ids.map(createAutomation) });
  const [alicesPhone, bobsPhone] = await startTwoPhones(shortTimeouts);

  letRequestsOvertakeEachOther();
  await editEachRecordOnBothPhones(ids, {
    alice: (id) => alicesPhone.saveAutomation(id, (stored) => ({ ...stored!, name: 'New' })),
    bob: (id) => bobsPhone.saveAutomation(id, (stored) => ({ ...stored!, soundEnabled: true })),
  });
  await untilSynced(alicesPhone, bobsPhone);

  const automationsOn = ({ store }: Phone) => Object.values(store.getState().automations);
  const bothEdits = ids.map((id) => expect.objectContaining({ id, name: 'New', soundEnabled: true }));
  expect(settingsInCloud().automations).toEqual(bothEdits);
  expect(automationsOn(alicesPhone)).toEqual(bothEdits);
  expect(automationsOn(bobsPhone)).toEqual(bothEdits);
});

it.each([
  ['each phone notifies the other', { cloudNotifiesFirst: false }],
  ['the cloud notifies both phones first', { cloudNotifiesFirst: true }],
])('an effect keeps Alice’s new name and Bob’s new colour if %s', async (_, { cloudNotifiesFirst }) => {
  const ids = [150, 151, 152, 153, 154, 155, 156, 157, 158, 159]; // one for each delay, and no built-in effect's
  accountInCloud().effects = ids.map((id) => createEffect(id, 'Old'));
  const [alicesPhone, bobsPhone] = await startTwoPhones(shortTimeouts);
  for (const phone of [alicesPhone, bobsPhone]) await expect.poll(phone.effects).toHaveLength(ids.length);
  if (cloudNotifiesFirst) letCloudNotifyPhonesFirst();

  letRequestsOvertakeEachOther();
  await editEachRecordOnBothPhones(ids, {
    alice: (id) => editEffect(alicesPhone, id, { label: 'New' }),
    bob: (id) => editEffect(bobsPhone, id, { colors: ['#ffffff'] }),
  });
  await untilSynced(alicesPhone, bobsPhone);

  const effectsOn = ({ store }: Phone) => store.getState().effects.list;
  const bothEdits = ids.map((id) => expect.objectContaining({ id, label: 'New', colors: ['#ffffff'] }));
  expect(accountInCloud().effects).toEqual(bothEdits);
  expect(effectsOn(alicesPhone)).toEqual(bothEdits);
  expect(effectsOn(bobsPhone)).toEqual(bothEdits);
});

/** Lets Alice and Bob edit each record, with its own delay between them. Resolves once the cloud has accepted all edits. */
async function editEachRecordOnBothPhones<Id>(
  ids: readonly Id[],
  edit: Record<'alice' | 'bob', (id: Id) => Promise<unknown>>,
): Promise<void> {
  for (const [index, id] of ids.entries()) {
    const delay = DELAYS[index]!;
    await Promise.all([
      sleep(Math.max(0, -delay)).then(() => edit.alice(id)),
      sleep(Math.max(0, delay)).then(() => edit.bob(id)),
    ]);
  }
}

/** Changes an effect as the app's editor does, which saves only the fields that the user has changed. */
function editEffect(phone: Phone, id: number, change: Partial<Effect>): Promise<boolean> {
  const opened = phone.store.getState().effects.list.find((effect) => effect.id === id)!;
  const edited = { ...opened, ...change };
  return phone.changeEffects((effects) => phone.mergeEffect(id, opened, edited, effects));
}
