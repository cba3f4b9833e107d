import { expect, it } from 'vitest';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  type Phone,
  pause,
  registerGuest,
  roomsInCloud,
  settingsInCloud,
  startLoggedOutPhone,
  startPhone,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

it('retries if the home can’t be read after a login, and shows the status in the meantime', async () => {
  const phone = await startLoggedOutPhone();
  const status = () => phone.store.getState().home.status;
  expect(status()).toBe('loading');

  // The first request belongs to the login itself, and succeeds.
  phone.duringNextRead(() => cloud.faults.add({ what: 'GET /settings', status: 503 }));
  await phone.logIn(cloud.demoAccount);
  expect(status()).toBe('unreachable');
  expect(phone.devices()).toEqual([]);

  cloud.faults.clear();
  await expect.poll(status).toBe('known');
  expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);
});

it('keeps the whole home if the first change is made before the phone has read the home', async () => {
  const phone = await startLoggedOutPhone();
  phone.duringNextRead(() => cloud.faults.add({ what: 'GET /settings', status: 503, times: 1 }));
  await phone.logIn(cloud.demoAccount);
  expect(phone.devices()).toEqual([]);

  phone.addRoom('Attic');

  await expect.poll(() => cloud.journal.list('POST /settings')).toHaveLength(1);
  await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
  expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
  expect(settingsInCloud().devices).toHaveLength(cloud.household.devices.length);
  expect(phone.devices()).toHaveLength(cloud.household.devices.length);
});

it('sends no more requests once the cloud rejects the login', async () => {
  const phone = await startPhone({ refusedInBackground: 50 });
  await phone.untilRead();
  cloud.data.value.tokens = {};
  phone.addRoom('Attic');
  const { accountToken } = phone.store.getState().account;
  await expect.poll(() => phone.isRefusedLogin(accountToken)).toBe(true);
  await pause(); // for requests in flight

  cloud.journal.clear();
  await new Promise((resolve) => setTimeout(resolve, 2000));

  expect(cloud.journal.list()).toEqual([]);
});

it('does not complete a login when the previous user’s last request for the home ends', async () => {
  const { store, readHome, logOut, accountActions } = await startPhone();
  cloud.faults.add({ what: 'GET /settings', delay: 200, times: 1 });
  cloud.journal.clear();
  readHome();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');

  logOut();
  store.dispatch(accountActions.setLoading(true));
  store.dispatch(accountActions.setAccountToken('token-of-next-user'));
  await pause(); // until the request has ended

  expect(store.getState().account.isLoading).toBe(true);
});

it('receives no more changes of the home after a logout', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  const { smoId } = phone.getProfile(phone.store.getState());
  const listeningPhones = () => cloud.io.sockets.adapter.rooms.get(smoId as string)?.size;
  expect(listeningPhones()).toBe(2);

  phone.logOut();
  await expect.poll(listeningPhones).toBe(1);
  otherPhone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  await pause(); // in case the phone is notified

  expectEmptyHome(phone);
});

it('leaves no data of one account to the next', async () => {
  const phone = await startPhone();
  await phone.saveAutomation('Evening', () => createAutomation('Evening'));
  const guest = await registerGuest();

  phone.logOut();
  expectEmptyHome(phone);
  await phone.logIn(guest);
  phone.addRoom('Studio');

  await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
  expect(settingsInCloud(guest.email)).toMatchObject({ devices: [], automations: [] });
  expect(roomsInCloud()).not.toContain('Studio');
});

function expectEmptyHome({ store }: Phone): void {
  const { rooms, devices, automations } = store.getState();
  expect({ rooms, devices, automations }).toEqual({ rooms: { list: [] }, devices: {}, automations: {} });
}
