import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { Effect } from '#/devices/effects/effect';
import type { Automation } from '#/devices/schedules/automation';
import { cloud, eventually, type Phone, startAndLogIn, untilSettled } from './testing/phonesOfOneCloud';
import { account } from './testing/wholeHome';

const times = { settling: 1500, uploadRest: 100 };
const rounds = 10;

const automation = (index: number): Automation => ({
  id: String(index),
  name: 'Old',
  isEnabled: true,
  triggers: [],
  actions: [],
  conditions: [],
});
const effect = (index: number): Effect => ({
  id: 150 + index,
  label: 'Old',
  colors: ['#000000'],
  commands: 'c',
});

const editEffect = (phone: Phone, index: number, change: Partial<Effect>) => {
  const opened = phone.store.getState().effects.list.find(({ id }) => id === 150 + index)!;
  return phone.changeEffects((effects) =>
    phone.mergeEffect(opened.id, opened, { ...opened, ...change }, effects),
  );
};

interface Case {
  /** Renames the record on one phone, while `edit` changes its content on the other. */
  rename: (phone: Phone, index: number) => Promise<unknown>;
  edit: (phone: Phone, index: number) => Promise<unknown>;
  look: (phone: Phone) => string[];
  saved: () => string[];
  notifiesPhones?: boolean;
}

const describeAutomation = ({ name, soundEnabled }: Partial<Automation>) => `${name} ${soundEnabled}`;
const describeEffect = ({ label, colors }: Pick<Effect, 'label' | 'colors'>) =>
  `${label} ${colors[0] === '#ffffff'}`;

const automations: Case = {
  rename: (phone, index) =>
    phone.saveAutomation(String(index), (stored) => stored && { ...stored, name: 'New' }),
  edit: (phone, index) =>
    phone.saveAutomation(String(index), (stored) => stored && { ...stored, soundEnabled: true }),
  look: ({ store }) => Object.values(store.getState().automations).map(describeAutomation),
  saved: () => (account().settings.automations as Partial<Automation>[]).map(describeAutomation),
};
const effects: Case = {
  rename: (phone, index) => editEffect(phone, index, { label: 'New' }),
  edit: (phone, index) => editEffect(phone, index, { colors: ['#ffffff'] }),
  look: ({ store }) => store.getState().effects.list.map(describeEffect),
  saved: () => account().effects.map(describeEffect),
};

it.each([
  ['automation', automations],
  ['effect', effects],
  ['effect in a cloud that notifies the phones itself', { ...effects, notifiesPhones: true }],
])('an %s that two people edit at the same moment keeps both changes', async (_, given) => {
  const indexes = Array.from({ length: rounds }, (_, index) => index);
  Object.assign(account().settings, { automations: indexes.map(automation) });
  Object.assign(account(), { effects: indexes.map(effect) });
  const [one, other] = [await startAndLogIn(undefined, times), await startAndLogIn(undefined, times)];
  for (const phone of [one, other]) await eventually(() => expect(given.look(phone)).toHaveLength(rounds));

  if (given.notifiesPhones) {
    const change = cloud.data.change.bind(cloud.data);
    cloud.data.change = (edit) => {
      const before = account().effects;
      change(edit);
      const { smoId, effects } = account();
      if (effects !== before) cloud.io.to(smoId).emit('syncEffects', effects);
    };
  }
  const random = createRandom(7);
  const applyTo = cloud.faults.applyTo.bind(cloud.faults);
  cloud.faults.applyTo = async (what) => {
    if (what.includes(' /')) await sleep(100 + 200 * random());
    return applyTo(what);
  };
  for (const index of indexes) {
    await Promise.all([given.rename(one, index), sleep(100 * random()).then(() => given.edit(other, index))]);
    await sleep(200 * random());
  }
  await untilSettled([one, other]);
  const both = indexes.map(() => 'New true');
  expect(given.saved()).toEqual(both);
  for (const phone of [one, other]) expect(given.look(phone)).toEqual(both);
});
