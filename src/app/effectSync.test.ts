import { beforeEach, describe, expect, it } from 'vitest';
import { effectActions } from '#/devices/effects/effectsSlice';
import { createEffect } from './testing/newRecords';
import {
  accountInCloud,
  cloud,
  letPhonesSleepAndWakeUp,
  type Phone,
  pause,
  registerGuest,
  shortTimeouts,
  startLoggedOutPhone,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

/*
 * The phones of an account share a list of effects for lamps and of scenes for air purifiers. A phone that changes the
 * list saves it in the cloud, and sends it to the others on the live channel (`publishEffects`).
 */

const fire = createEffect(150, 'Fire');
const water = createEffect(151, 'Water');
const purifierScene = { ...createEffect(250, 'Guests'), air_purifier: true };

const effectsInCloud = () => accountInCloud().effects.map(({ label }) => label);

it('all phones of an account show its effects', async () => {
  accountInCloud().effects = [fire, water];
  const [phone, otherPhone] = await startTwoPhones();

  await expect.poll(phone.effects).toEqual(['Fire', 'Water']);
  await expect.poll(otherPhone.effects).toEqual(['Fire', 'Water']);
});

it('a new effect is sent to the other phones once', async () => {
  accountInCloud().effects = [fire];
  const [phone, otherPhone] = await startTwoPhones();
  await expect.poll(phone.effects).toEqual(['Fire']);
  await expect.poll(otherPhone.effects).toEqual(['Fire']);

  await phone.changeEffects(() => water);

  await expect.poll(otherPhone.effects).toEqual(['Fire', 'Water']);
  await pause(); // in case the other phone sends it back
  expect(cloud.journal.list('publishEffects')).toHaveLength(1);
});

describe('a phone that reopens its live channel', () => {
  let phone: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [phone, otherPhone] = await startTwoPhones(shortTimeouts);
    await untilSynced(phone, otherPhone); // after that, phones only read the effects for a reason
    phone.closeChannel();
  });

  it('shows the effects that it has missed, and keeps them in later saves', async () => {
    await otherPhone.changeEffects(() => fire);
    await pause(); // in case the phone is notified
    expect(phone.effects()).not.toContain('Fire');

    phone.openChannel();
    await expect.poll(phone.effects).toContain('Fire');
    await phone.changeEffects(() => water);

    await expect.poll(otherPhone.effects).toEqual(expect.arrayContaining(['Fire', 'Water']));
  });

  it('sends other phones the effects that it has saved in the meantime', async () => {
    await phone.changeEffects(() => fire);
    await pause(); // in case the other phone is notified
    expect(otherPhone.effects()).not.toContain('Fire');

    phone.openChannel();

    await expect.poll(otherPhone.effects).toContain('Fire');
  });
});

describe('starting a scene removes no effects', () => {
  // The phone stores when the scene ends, and saves that together with the effects.
  const startScene = ({ store }: Phone, id: number) =>
    store.dispatch(effectActions.updateEffect({ id, running_until: 1 }));

  it('that the phone could not read yet', async () => {
    accountInCloud().effects = [fire];
    cloud.faults.add({ what: 'GET /effects', status: 503 });
    const phone = await startPhone();

    startScene(phone, 201); // comes with the app
    await pause(); // in case the phone uploads its own list
    expect(accountInCloud().effects).toEqual([fire]);

    cloud.faults.clear();
    await expect.poll(phone.effects).toEqual(['Fire']);
  });

  it('that the phone missed while it slept', async () => {
    accountInCloud().effects = [purifierScene];
    const phone = await startPhone();
    await expect.poll(phone.effects).toEqual(['Guests']);
    accountInCloud().effects = [purifierScene, water];

    letPhonesSleepAndWakeUp();
    startScene(phone, purifierScene.id);
    await cloud.journal.waitFor(({ what }) => what === 'publishEffects');

    await expect.poll(phone.effects).toEqual(['Guests', 'Water']);
    expect(effectsInCloud()).toEqual(['Guests', 'Water']);
  });

  describe('that another phone has created', () => {
    let creatingPhone: Phone;
    let otherPhone: Phone;
    beforeEach(async () => {
      accountInCloud().effects = [fire, purifierScene];
      [creatingPhone, otherPhone] = await startTwoPhones(shortTimeouts);
      await expect.poll(otherPhone.effects).toEqual(['Fire', 'Guests']);
    });

    // Settings are saved together with the times of all changes, by which phones decide whose effects are newer.
    it('right after a change of the settings', async () => {
      creatingPhone.store.dispatch(creatingPhone.musicSyncActions.setIsEnabled(false));
      await expect
        .poll(() => accountInCloud().settings.configuration.music)
        .toMatchObject({ isMusicSyncEnabled: false });
      expect(await creatingPhone.changeEffects(() => water)).toBe(true);
      await untilSynced(creatingPhone);

      await expectToKeepWaterWhenSceneStarts();
    });

    it('without a live channel, before its app was closed', async () => {
      creatingPhone.closeChannel();
      expect(await creatingPhone.changeEffects(() => water)).toBe(true);
      await creatingPhone.closeApp();

      await expectToKeepWaterWhenSceneStarts();
    });

    async function expectToKeepWaterWhenSceneStarts() {
      startScene(otherPhone, purifierScene.id);
      await cloud.journal.waitFor(
        ({ what, body }) => what === 'publishEffects' && JSON.stringify(body).includes('running_until'),
      );
      await untilSynced(otherPhone);

      expect(effectsInCloud()).toEqual(['Fire', 'Guests', 'Water']);
      await expect.poll(otherPhone.effects).toEqual(['Fire', 'Guests', 'Water']);
    }
  });
});

it('effects that this app cannot read stay as they are in the cloud when another one is saved', async () => {
  const unreadable = { ...fire, label: { en: 'Fire' } };
  const partlyUnreadable = { ...water, sound: 'a sound that this app does not know' };
  Object.assign(accountInCloud(), { effects: [unreadable, partlyUnreadable] });
  const [phone, otherPhone] = await startTwoPhones();
  const idsOn = ({ store }: Phone) => store.getState().effects.list.map(({ id }) => id);
  await expect.poll(() => idsOn(phone)).toEqual([fire.id, water.id]);
  await expect.poll(() => idsOn(otherPhone)).toEqual([fire.id, water.id]);

  // Editors only get effects with a readable name, so the first one is "Water".
  const isSaved = await phone.changeEffects(([first]) => createEffect(152, `Copy of ${first!.label}`));

  expect(isSaved).toBe(true);
  await expect.poll(() => idsOn(otherPhone)).toEqual([fire.id, water.id, 152]);
  const copy = createEffect(152, 'Copy of Water');
  await expect.poll(() => accountInCloud().effects).toEqual([unreadable, partlyUnreadable, copy]);
});

it('a new effect is not duplicated if the cloud returns it with additional empty fields', async () => {
  accountInCloud().effects = [];
  cloud.faults.add({ what: 'GET /effects', columns: { duration: null, cwww: false, icon: '' } });
  const phone = await startPhone(shortTimeouts);

  await phone.changeEffects(() => fire);
  await untilSynced(phone);

  expect(phone.effects()).toEqual(['Fire']);
  expect(effectsInCloud()).toEqual(['Fire']);
});

describe.each([
  ['null', { nothing: null }],
  ['an empty body', { nothing: '' }],
  ['status 204', { nothing: 204 }],
] as const)('if the cloud returns %s instead of an empty list of effects', (_, emptyResponse) => {
  it('a new user can create the first effect', async () => {
    const guest = await registerGuest();
    accountInCloud(guest.email).effects = [];
    cloud.faults.add({ what: 'GET /effects', ...emptyResponse });
    const phone = await startLoggedOutPhone();
    await phone.logIn(guest);
    await expect.poll(phone.effects).toEqual([]);

    expect(await phone.changeEffects(() => fire)).toBe(true);

    expect(phone.effects()).toEqual(['Fire']);
    expect(accountInCloud(guest.email).effects).toEqual([fire]);
  });

  it('a phone that has effects treats the response as a failure', async () => {
    accountInCloud().effects = [fire];
    const phone = await startPhone();
    await expect.poll(phone.effects).toEqual(['Fire']);

    accountInCloud().effects = [];
    cloud.faults.add({ what: 'GET /effects', ...emptyResponse });

    // An overloaded cloud may also return nothing.
    const { accountToken } = phone.store.getState().account;
    await expect(phone.cloudService.getEffects(accountToken)).rejects.toThrow();
  });
});
