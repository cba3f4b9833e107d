import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { Effect } from '#/devices/effects/effect';
import { delayRequests, notifyBeforeResponding } from './testing/cloudTroubles';
import { createAutomation, createEffect } from './testing/newRecords';
import {
  accountInCloud,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSettled,
} from './testing/phonesOfOneCloud';

/*
 * Two users edit the same record at the same moment. Which request arrives first depends on the network. So each test
 * has ten records, and random delays.
 */
const NUMBERS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];

it('an automation keeps its new name and its new sound setting', async () => {
  const ids = NUMBERS.map((number) => `Automation ${number}`);
  Object.assign(settingsInCloud(), { automations: ids.map(createAutomation) });
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  await editTogether(ids, {
    phone: (id) => phone.saveAutomation(id, (stored) => ({ ...stored!, name: 'New' })),
    otherPhone: (id) => otherPhone.saveAutomation(id, (stored) => ({ ...stored!, soundEnabled: true })),
  });

  await untilSettled([phone, otherPhone]);
  const automationsOn = ({ store }: Phone) => Object.values(store.getState().automations);
  for (const automations of [
    settingsInCloud().automations,
    automationsOn(phone),
    automationsOn(otherPhone),
  ]) {
    expect(automations).toHaveLength(NUMBERS.length);
    for (const automation of automations)
      expect(automation).toMatchObject({ name: 'New', soundEnabled: true });
  }
});

it.each([
  ['', { cloudNotifiesPhones: false }],
  [', even if the cloud notifies phones before it responds', { cloudNotifiesPhones: true }],
])('an effect keeps its new name and its new colour%s', async (_, { cloudNotifiesPhones }) => {
  const ids = NUMBERS.map((number) => 150 + number);
  accountInCloud().effects = ids.map((id) => createEffect(id, 'Old'));
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  const effectsOn = ({ store }: Phone) => store.getState().effects.list;
  for (const each of [phone, otherPhone])
    await expect.poll(() => effectsOn(each)).toHaveLength(NUMBERS.length);
  if (cloudNotifiesPhones) notifyBeforeResponding();

  await editTogether(ids, {
    phone: (id) => editEffect(phone, id, { label: 'New' }),
    otherPhone: (id) => editEffect(otherPhone, id, { colors: ['#ffffff'] }),
  });

  await untilSettled([phone, otherPhone]);
  for (const effects of [accountInCloud().effects, effectsOn(phone), effectsOn(otherPhone)]) {
    expect(effects).toHaveLength(NUMBERS.length);
    for (const effect of effects) expect(effect).toMatchObject({ label: 'New', colors: ['#ffffff'] });
  }
});

/** Makes one change on each phone at almost the same moment, for one record after another. */
async function editTogether<Id>(
  ids: readonly Id[],
  edits: Record<'phone' | 'otherPhone', (id: Id) => Promise<unknown>>,
): Promise<void> {
  const random = createRandom(7);
  delayRequests(() => 100 + 200 * random());
  for (const id of ids) {
    await Promise.all([edits.phone(id), sleep(100 * random()).then(() => edits.otherPhone(id))]);
    await sleep(200 * random());
  }
}

/** Changes an effect as the app's form does: others may have changed it since the form was opened. */
function editEffect(phone: Phone, id: number, change: Partial<Effect>): Promise<boolean> {
  const opened = phone.store.getState().effects.list.find((effect) => effect.id === id)!;
  return phone.changeEffects((effects) => phone.mergeEffect(id, opened, { ...opened, ...change }, effects));
}
