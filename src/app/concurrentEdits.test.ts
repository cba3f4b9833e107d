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

// Two users edit different fields of the same record at almost the same time.

/**
 * How many milliseconds after the first user the second one edits the record. Negative: before the first user. Each test
 * has one record for each delay.
 */
const DELAYS = [-80, -60, -40, -20, 0, 20, 40, 60, 80, 100];

it('an automation keeps the new name and the new sound setting', async () => {
  const ids = DELAYS.map((delay) => `Edited ${delay} ms later`);
  Object.assign(settingsInCloud(), { automations: ids.map(createAutomation) });
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  await editEachRecordTwice(ids, {
    firstUser: (id) => phone.saveAutomation(id, (stored) => ({ ...stored!, name: 'New' })),
    secondUser: (id) => otherPhone.saveAutomation(id, (stored) => ({ ...stored!, soundEnabled: true })),
  });
  await untilSynced(phone, otherPhone);

  const automationsOn = ({ store }: Phone) => Object.values(store.getState().automations);
  const bothEdits = ids.map((id) => expect.objectContaining({ id, name: 'New', soundEnabled: true }));
  expect(settingsInCloud().automations).toEqual(bothEdits);
  expect(automationsOn(phone)).toEqual(bothEdits);
  expect(automationsOn(otherPhone)).toEqual(bothEdits);
});

it.each([
  ['phones notify each other', { cloudNotifiesFirst: false }],
  ['the cloud notifies phones before it responds', { cloudNotifiesFirst: true }],
])('an effect keeps the new name and the new colour if %s', async (_, { cloudNotifiesFirst }) => {
  const ids = DELAYS.map((_delay, index) => 150 + index); // users' effects are numbered from 150
  accountInCloud().effects = ids.map((id) => createEffect(id, 'Old'));
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  for (const each of [phone, otherPhone]) await expect.poll(each.effects).toHaveLength(ids.length);
  if (cloudNotifiesFirst) letCloudNotifyPhonesFirst();

  await editEachRecordTwice(ids, {
    firstUser: (id) => editEffect(phone, id, { label: 'New' }),
    secondUser: (id) => editEffect(otherPhone, id, { colors: ['#ffffff'] }),
  });
  await untilSynced(phone, otherPhone);

  const effectsOn = ({ store }: Phone) => store.getState().effects.list;
  const bothEdits = ids.map((id) => expect.objectContaining({ id, label: 'New', colors: ['#ffffff'] }));
  expect(accountInCloud().effects).toEqual(bothEdits);
  expect(effectsOn(phone)).toEqual(bothEdits);
  expect(effectsOn(otherPhone)).toEqual(bothEdits);
});

/** Lets both users edit each record, with its own delay between them. Resolves once the cloud has accepted all edits. */
async function editEachRecordTwice<Id>(
  ids: readonly Id[],
  edit: Record<'firstUser' | 'secondUser', (id: Id) => Promise<unknown>>,
): Promise<void> {
  letRequestsOvertakeEachOther();
  for (const [index, id] of ids.entries()) {
    const delay = DELAYS[index]!;
    await Promise.all([
      sleep(Math.max(0, -delay)).then(() => edit.firstUser(id)),
      sleep(Math.max(0, delay)).then(() => edit.secondUser(id)),
    ]);
  }
}

/** Changes an effect as the app's editor does, which merges it with other phones' changes. `saveAutomation` merges by itself. */
function editEffect(phone: Phone, id: number, change: Partial<Effect>): Promise<boolean> {
  const opened = phone.store.getState().effects.list.find((effect) => effect.id === id)!;
  const edited = { ...opened, ...change };
  return phone.changeEffects((effects) => phone.mergeEffect(id, opened, edited, effects));
}
