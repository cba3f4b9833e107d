import { expect, it, vi } from 'vitest';
import { createCaller } from '../../simulated-home/testing/createCaller';
import { cloud, eventually, type Phone, pause, startAndLogIn, startPhone } from './testing/phonesOfOneCloud';

const effect = { id: 150, label: 'Mine', colors: ['#ff0000'], commands: 'c' };
const addEffect = (id: number) => ({ type: 'effects/addEffect', payload: { ...effect, id } });
const account = () => cloud.data.value.accounts.find(({ email }) => email === cloud.demoAccount.email)!;
const effectIds = (phone: Phone) => phone.store.getState().effects.list.map(({ id }) => id);

it('loads the account’s effects, and sends a change to the other phones once', async () => {
  account().effects = [effect];
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  for (const phone of [one, other]) await eventually(() => expect(effectIds(phone)).toEqual([150]));

  one.store.dispatch(addEffect(151));
  await eventually(() => expect(effectIds(other)).toEqual([150, 151]));
  await pause(); // in case the other phone sends it back
  expect(cloud.journal.list('publishEffects')).toHaveLength(1);
});

it('receives missed changes after an interruption before it sends its own', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  one.socket.disconnect();
  other.store.dispatch(addEffect(150));
  await cloud.journal.waitFor(({ what }) => what === 'publishEffects');
  expect(effectIds(one)).not.toContain(150);

  one.socket.connect();
  await eventually(() => expect(effectIds(one)).toContain(150));
  one.store.dispatch(addEffect(151));
  await eventually(() => expect(effectIds(other)).toEqual(expect.arrayContaining([150, 151])));
});

it('sends other phones what was saved during an interruption', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  one.socket.disconnect();
  const { accountToken } = one.store.getState().account;
  await one.cloudService.addUpdateEffects(accountToken, [{ ...effect, id: 152 }]);
  one.store.dispatch(addEffect(152));
  await pause();
  expect(effectIds(other)).not.toContain(152);
  one.socket.connect();
  await eventually(() => expect(effectIds(other)).toContain(152));
});

it('does not overwrite the account’s list before it has read it', async () => {
  account().effects = [effect];
  cloud.faults.add({ what: 'GET /effects', status: 503 });
  const phone = await startAndLogIn();
  phone.store.dispatch({ type: 'effects/updateEffect', payload: { id: 201, running_until: 1 } });
  await pause();
  expect(account().effects).toEqual([effect]);
  cloud.faults.clear();
  await vi.waitFor(() => expect(effectIds(phone)).toEqual([150]));
});

it('leaves malformed effects as they are in the cloud, and still saves others', async () => {
  const odd = [
    { ...effect, label: { en: 'Mine' } },
    { ...effect, id: 151, sound: 'rain' },
  ];
  Object.assign(account(), { effects: odd });
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  for (const phone of [one, other]) await eventually(() => expect(effectIds(phone)).toEqual([150, 151]));
  const copy = { ...effect, id: 152, label: 'Mine copy' };
  expect(await one.changeEffects(([mine]) => ({ ...copy, label: `${mine!.label.trim()} copy` }))).toBe(true);
  await eventually(() => expect(effectIds(other)).toEqual([150, 151, 152]));
  await eventually(() => expect(account().effects).toEqual([...odd, copy]));
});

it('does not duplicate a new effect that comes back with additional empty fields', async () => {
  account().effects = [];
  cloud.faults.add({ what: 'GET /effects', columns: { duration: null, cwww: false, icon: '' } });
  const phone = await startAndLogIn(undefined, { settling: 500 });
  await phone.changeEffects(() => effect);
  await eventually(() => expect(phone.isQuiet()).toBe(true));
  expect([effectIds(phone), account().effects.map(({ id }) => id)]).toEqual([[150], [150]]);
});

it.each([null, '', 204] as const)(
  'treats %j as an empty list, but only while the phone has no saved effects',
  async (nothing) => {
    const email = 'guest@tovra.example';
    await createCaller(cloud).register(email);
    const guest = cloud.data.value.accounts.find((other) => other.email === email)!;
    guest.effects = [];
    cloud.faults.add({ what: 'GET /effects', nothing });
    const phone = await startPhone();
    await phone.logIn({ email, password: 'long enough' });
    await eventually(() => expect(effectIds(phone)).toEqual([]));
    expect(await phone.changeEffects(() => effect)).toBe(true);
    expect([effectIds(phone), guest.effects]).toEqual([[150], [effect]]);

    const { accountToken } = phone.store.getState().account;
    cloud.faults.clear();
    cloud.faults.add({ what: 'GET /effects', status: nothing || 200, body: nothing });
    await expect(phone.cloudService.getEffects(accountToken)).rejects.toThrow();
  },
);

it('a change of an effect after the phone has slept loses none that were created in the meantime', async () => {
  account().effects = [effect];
  const phone = await startAndLogIn();
  await eventually(() => expect(effectIds(phone)).toEqual([150]));
  account().effects = [effect, { ...effect, id: 151 }];
  const getTime = Date.now;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => getTime() + 30_000);
  phone.store.dispatch({ type: 'effects/updateEffect', payload: { id: 150, icon: 'new' } });
  await cloud.journal.waitFor(({ what }) => what === 'publishEffects');
  clock.mockRestore();
  await eventually(() => expect(effectIds(phone)).toEqual([150, 151]));
  expect(account().effects.map(({ id }) => id)).toEqual([150, 151]);
});
