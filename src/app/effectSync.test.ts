import { describe, expect, it } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { createEffect } from './testing/newRecords';
import {
  accountInCloud,
  cloud,
  letPhonesSleep,
  type Phone,
  pause,
  registerGuest,
  shortTimeouts,
  startLoggedOutPhone,
  startPhone,
  startTwoPhones,
  untilSettled,
} from './testing/phonesOfOneCloud';

const fire = createEffect(150, 'Fire');
const water = createEffect(151, 'Water');
const labelsOf = (effects: readonly { label: string }[]) => effects.map(({ label }) => label);
const effectsOn = ({ store }: Phone) => labelsOf(store.getState().effects.list);
const effectsInCloud = () => labelsOf(accountInCloud().effects);

it('shows the account’s effects on all its phones', async () => {
  accountInCloud().effects = [fire, water];
  const [phone, otherPhone] = await startTwoPhones();

  await expect.poll(() => effectsOn(phone)).toEqual(['Fire', 'Water']);
  await expect.poll(() => effectsOn(otherPhone)).toEqual(['Fire', 'Water']);
});

it('sends a new effect to the other phones once', async () => {
  accountInCloud().effects = [fire];
  const [phone, otherPhone] = await startTwoPhones();
  await expect.poll(() => effectsOn(phone)).toEqual(['Fire']);
  await expect.poll(() => effectsOn(otherPhone)).toEqual(['Fire']);

  phone.store.dispatch(effectActions.addEffect(water));

  await expect.poll(() => effectsOn(otherPhone)).toEqual(['Fire', 'Water']);
  await pause(); // in case the other phone sends it back
  expect(cloud.journal.list('publishEffects')).toHaveLength(1);
});

describe('a phone whose live channel was closed', () => {
  it('receives missed changes before it sends its own', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.closeChannel();
    otherPhone.store.dispatch(effectActions.addEffect(fire));
    await cloud.journal.waitFor(({ what }) => what === 'publishEffects');
    expect(effectsOn(phone)).not.toContain('Fire');

    phone.socket.connect();
    await expect.poll(() => effectsOn(phone)).toContain('Fire');
    phone.store.dispatch(effectActions.addEffect(water));

    await expect.poll(() => effectsOn(otherPhone)).toEqual(expect.arrayContaining(['Fire', 'Water']));
  });

  it('then sends other phones what it has saved in the meantime', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.closeChannel();
    const { accountToken } = phone.store.getState().account;
    await phone.cloudService.addUpdateEffects(accountToken, [fire]);
    phone.store.dispatch(effectActions.addEffect(fire));
    await pause(); // in case the other phone is notified
    expect(effectsOn(otherPhone)).not.toContain('Fire');

    phone.socket.connect();

    await expect.poll(() => effectsOn(otherPhone)).toContain('Fire');
  });
});

it('does not overwrite the account’s effects before it has read them', async () => {
  accountInCloud().effects = [fire];
  cloud.faults.add({ what: 'GET /effects', status: 503 });
  const phone = await startPhone();

  phone.store.dispatch(effectActions.updateEffect({ id: 201, running_until: 1 }));
  await pause(); // in case the phone uploads its own list
  expect(accountInCloud().effects).toEqual([fire]);

  cloud.faults.clear();
  await expect.poll(() => effectsOn(phone)).toEqual(['Fire']);
});

it('leaves malformed effects as they are in the cloud, and still saves others', async () => {
  const malformed = [
    { ...fire, label: { en: 'Fire' } },
    { ...water, sound: 'a sound that this app does not know' },
  ];
  Object.assign(accountInCloud(), { effects: malformed });
  const [phone, otherPhone] = await startTwoPhones();
  const idsOn = ({ store }: Phone) => store.getState().effects.list.map(({ id }) => id);
  await expect.poll(() => idsOn(phone)).toEqual([150, 151]);
  await expect.poll(() => idsOn(otherPhone)).toEqual([150, 151]);

  // Editors only get effects with a readable name.
  const isSaved = await phone.changeEffects(([first]) => createEffect(152, `Copy of ${first!.label}`));

  expect(isSaved).toBe(true);
  await expect.poll(() => idsOn(otherPhone)).toEqual([150, 151, 152]);
  const copy = createEffect(152, 'Copy of Water');
  await expect.poll(() => accountInCloud().effects).toEqual([...malformed, copy]);
});

it('does not duplicate a new effect that comes back with additional empty fields', async () => {
  accountInCloud().effects = [];
  cloud.faults.add({ what: 'GET /effects', columns: { duration: null, cwww: false, icon: '' } });
  const phone = await startPhone({ settling: 500 });

  await phone.changeEffects(() => fire);
  await expect.poll(phone.isQuiet).toBe(true);

  expect(effectsOn(phone)).toEqual(['Fire']);
  expect(effectsInCloud()).toEqual(['Fire']);
});

describe.each([
  ['null', { nothing: null, status: 200 }],
  ['an empty body', { nothing: '', status: 200 }],
  ['status 204', { nothing: 204, status: 204 }],
] as const)('if the cloud returns %s instead of an empty list', (_, { nothing, status }) => {
  it('the first effect can be created', async () => {
    const guest = await registerGuest();
    accountInCloud(guest.email).effects = [];
    cloud.faults.add({ what: 'GET /effects', nothing });
    const phone = await startLoggedOutPhone();
    await phone.logIn(guest);
    await expect.poll(() => effectsOn(phone)).toEqual([]);

    expect(await phone.changeEffects(() => fire)).toBe(true);

    expect(effectsOn(phone)).toEqual(['Fire']);
    expect(accountInCloud(guest.email).effects).toEqual([fire]);
  });

  it('a phone that has saved effects treats that as a failure', async () => {
    const phone = await startPhone();
    await phone.changeEffects(() => fire);

    cloud.faults.add({ what: 'GET /effects', status, body: nothing });

    const { accountToken } = phone.store.getState().account;
    await expect(phone.cloudService.getEffects(accountToken)).rejects.toThrow();
  });
});

it('changes an effect after the phone has slept without losing new ones', async () => {
  accountInCloud().effects = [fire];
  const phone = await startPhone();
  await expect.poll(() => effectsOn(phone)).toEqual(['Fire']);
  accountInCloud().effects = [fire, water];

  letPhonesSleep();
  phone.store.dispatch(effectActions.updateEffect({ id: fire.id, icon: 'new' }));
  await cloud.journal.waitFor(({ what }) => what === 'publishEffects');

  await expect.poll(() => effectsOn(phone)).toEqual(['Fire', 'Water']);
  expect(effectsInCloud()).toEqual(['Fire', 'Water']);
});

describe('when another phone starts a scene, it keeps an effect that was created', () => {
  const guests: Effect = { id: 250, label: 'Guests', colors: [], commands: 'p 1000;', air_purifier: true };

  it('soon after a login, following a change of the music settings', async () => {
    const [phone, otherPhone] = await startWithScene();
    phone.store.dispatch(phone.musicSyncActions.updateAudioStreamSensitity('low'));
    await expect
      .poll(() => accountInCloud().settings.configuration.music)
      .toMatchObject({ microphoneSensitivity: 'low' });
    expect(await phone.changeEffects(() => water)).toBe(true);
    await untilSettled([phone]);

    await startScene(otherPhone);

    expect(effectsInCloud()).toEqual(['Fire', 'Guests', 'Water']);
    await expect.poll(() => effectsOn(otherPhone)).toEqual(['Fire', 'Guests', 'Water']);
  });

  it('without a live channel, on a phone that was then closed', async () => {
    const [phone, otherPhone] = await startWithScene();
    phone.closeChannel();
    expect(await phone.changeEffects(() => water)).toBe(true);
    await phone.shutDown();

    await startScene(otherPhone);

    expect(effectsInCloud()).toEqual(['Fire', 'Guests', 'Water']);
    await expect.poll(() => effectsOn(otherPhone)).toEqual(['Fire', 'Guests', 'Water']);
  });

  async function startWithScene() {
    Object.assign(accountInCloud(), { effects: [fire, guests] });
    const phones = await startTwoPhones(shortTimeouts);
    await expect.poll(() => effectsOn(phones[1])).toEqual(['Fire', 'Guests']);
    return phones;
  }

  async function startScene(phone: Phone) {
    phone.store.dispatch(effectActions.updateEffect({ id: guests.id, running_until: 1 }));
    await cloud.journal.waitFor(
      ({ what, body }) => what === 'publishEffects' && JSON.stringify(body).includes('running_until'),
    );
    await untilSettled([phone]);
  }
});
