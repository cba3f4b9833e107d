import { expect, it } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import { letCloudNotifyPhonesFirst } from './testing/cloudTroubles';
import { editAtAlmostSameTime } from './testing/editAtAlmostSameTime';
import { createAutomation, createEffect } from './testing/newRecords';
import {
  accountInCloud,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

// Each test repeats its edits with ten records, because the result could depend on the exact timing.

it('an automation keeps both edits if Alice renames it while Bob turns on its sound', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j'];
  Object.assign(settingsInCloud(), { automations: ids.map(createAutomation) });
  const [alicesPhone, bobsPhone] = await startTwoPhones(shortTimeouts);

  await editAtAlmostSameTime(ids, {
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
  ['after the cloud’s response', { cloudNotifiesFirst: false }],
  ['before the cloud’s response', { cloudNotifiesFirst: true }],
])(
  'an effect keeps both edits if Alice renames it while Bob changes its colour, and phones are notified %s',
  async (_, { cloudNotifiesFirst }) => {
    const ids = [150, 151, 152, 153, 154, 155, 156, 157, 158, 159]; // no built-in effect's
    accountInCloud().effects = ids.map((id) => createEffect(id, 'Old'));
    const [alicesPhone, bobsPhone] = await startTwoPhones(shortTimeouts);
    for (const phone of [alicesPhone, bobsPhone]) await expect.poll(phone.effects).toHaveLength(ids.length);
    if (cloudNotifiesFirst) letCloudNotifyPhonesFirst();

    await editAtAlmostSameTime(ids, {
      alice: (id) => editEffect(alicesPhone, id, { label: 'New' }),
      bob: (id) => editEffect(bobsPhone, id, { colors: ['#ffffff'] }),
    });
    await untilSynced(alicesPhone, bobsPhone);

    const effectsOn = ({ store }: Phone) => store.getState().effects.list;
    const bothEdits = ids.map((id) => expect.objectContaining({ id, label: 'New', colors: ['#ffffff'] }));
    expect(accountInCloud().effects).toEqual(bothEdits);
    expect(effectsOn(alicesPhone)).toEqual(bothEdits);
    expect(effectsOn(bobsPhone)).toEqual(bothEdits);
  },
);

/** Changes an effect as the app's editor does, which saves only the fields that the user has changed. */
function editEffect(phone: Phone, id: number, change: Partial<Effect>): Promise<boolean> {
  const opened = phone.store.getState().effects.list.find((effect) => effect.id === id)!;
  const edited = { ...opened, ...change };
  return phone.changeEffects((effects) => phone.mergeEffect(id, opened, edited, effects));
}
