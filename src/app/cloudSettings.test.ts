import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createCaller } from '../../simulated-home/testing/createCaller';
import {
  cloud,
  eventually,
  folder,
  type Phone,
  pause,
  startAndLogIn,
  startPhone,
  untilCurrent,
} from './testing/phonesOfOneCloud';

const saved = () =>
  cloud.data.value.accounts.find(({ email }) => email === cloud.demoAccount.email)!.settings;
const savedRooms = () => saved().rooms.map(({ name }) => name);
const uploads = () => cloud.journal.list('POST /settings');

it('shows a new room on the other phone, and saves it once', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  // Waits for the sync after the login. A room that is added earlier would be uploaded with another tag.
  await untilCurrent(one);
  cloud.journal.clear();
  one.addRoom('Attic');
  await eventually(() => expect(other.rooms()).toContain('Attic'));
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  await pause(); // in case the other phone saves it again
  expect(uploads().map(({ headers }) => String(headers?.['x-request-id']).slice(36))).toEqual([
    '-rooms/addRoom',
  ]);
});

it('uploads what other phones need to know about a device, even without a change by the user', async () => {
  const phone = await startAndLogIn();
  await untilCurrent(phone);
  const [{ localDeviceId }] = phone.devices() as [DeviceRecord];
  for (const fields of [
    { routineClocks: { 201: { timeZone: 'Europe/Berlin', utcOffset: 60 } } },
    { routinesRequireUpdate: [201] },
    { routinesRequireUpdate: [] },
  ]) {
    phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, ...fields }));
    await eventually(() => expect(saved().devices[0]).toMatchObject({ localDeviceId, ...fields }));
  }
});

it('retries a failed fetch after a login, and shows the status in the meantime', async () => {
  const phone = await startPhone();
  const fetchSettings = phone.cloudService.syncDataFromCloud;
  phone.cloudService.syncDataFromCloud = async (token) => {
    const settings = await fetchSettings(token); // the login screen's own request
    cloud.faults.add({ what: 'GET /settings', status: 503 });
    phone.cloudService.syncDataFromCloud = fetchSettings;
    return settings;
  };
  const status = () => phone.store.getState().home.status;
  expect(status()).toBe('loading');
  await phone.logIn(cloud.demoAccount);
  expect([status(), phone.devices()]).toEqual(['unreachable', []]);
  cloud.faults.clear();
  await vi.waitFor(() => expect(status()).toBe('known'));
  expect(phone.devices()).toHaveLength(saved().devices.length);
});

it('keeps new Wi-Fi credentials while the cloud still has the old ones', async () => {
  const phone = await startAndLogIn();
  phone.socket.disconnect();
  const garden = { ssid: 'Garden', password: 'roses-and-tulips' };
  phone.store.dispatch(phone.wifiActions.setWifiCredentials(garden));
  phone.addRoom('Attic');
  await eventually(() => expect(saved().configuration?.ssid).toBe('Garden'));
  expect(phone.store.getState().wifi).toMatchObject(garden);
});

it('keeps the whole home if the first change follows a failed fetch', async () => {
  const devices = saved().devices.length;
  expect(devices).toBeGreaterThan(5);
  const phone = await startPhone();
  // The login screen's own request succeeds. The fetch that follows it fails.
  const fetchSettings = phone.cloudService.syncDataFromCloud;
  phone.cloudService.syncDataFromCloud = async (token) => {
    const settings = await fetchSettings(token);
    cloud.faults.add({ what: 'GET /settings', status: 503, times: 1 });
    phone.cloudService.syncDataFromCloud = fetchSettings;
    return settings;
  };
  await phone.logIn(cloud.demoAccount);
  expect(phone.devices()).toEqual([]);

  phone.addRoom('Attic');
  await eventually(() => expect(uploads()).toHaveLength(1));
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  expect(saved().devices).toHaveLength(devices);
  expect(phone.devices()).toHaveLength(devices);
  expect(phone.rooms()).toEqual(expect.arrayContaining(['Kitchen', 'Attic']));
});

it('keeps a room that is added while the settings are being fetched, and saves it once', async () => {
  const phone = await startAndLogIn();
  cloud.faults.add({ what: 'publishSettings', silent: true });
  cloud.faults.add({ what: 'GET /settings', delay: 200, times: 1 });
  cloud.journal.clear();
  phone.readHome();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');
  phone.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  expect(phone.rooms()).toContain('Attic');
  await pause();
  expect(uploads()).toHaveLength(1);
});

it('keeps unsaved changes whatever the cloud sends, even after a restart', async () => {
  const phoneFolder = await mkdtemp(join(folder, 'phone-'));
  const [one, other] = [await startAndLogIn(phoneFolder), await startAndLogIn()];
  one.proxy.block();
  one.addRoom('Attic');
  one.store.dispatch(one.roomActions.removeRoom(one.getRooms(one.store.getState())[0]!.id));
  other.addRoom('Cellar');
  await eventually(() => expect(savedRooms()).toContain('Cellar'));
  expect(savedRooms()).not.toContain('Attic');
  await one.close();

  const again = await startPhone(phoneFolder);
  await eventually(() => expect(again.rooms()).toContain('Cellar'));
  expect(again.rooms()).toContain('Attic');
  expect(again.rooms()).not.toContain('Kitchen');
  again.addRoom('Hall');
  await eventually(() => expect(savedRooms()).toEqual(expect.arrayContaining(['Attic', 'Cellar', 'Hall'])));
  expect(savedRooms()).not.toContain('Kitchen');
  await eventually(() => expect(other.rooms()).toEqual(savedRooms()));
});

it('a room that was saved without notifying the others survives their next save', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  one.socket.disconnect();
  one.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  other.addRoom('Cellar');
  const both = expect.arrayContaining(['Attic', 'Cellar']);
  await eventually(() => expect([savedRooms(), other.rooms()]).toEqual([both, both]));
});

it.each<[string, (phone: Phone) => unknown]>([
  ['the channel has reconnected', ({ socket }) => socket.connect()],
  [
    'the user pulls to refresh',
    ({ store, syncDevicesRoomsSignal }) => store.dispatch(syncDevicesRoomsSignal()),
  ],
])('shows missed changes of other phones as soon as %s', async (_, catchUp) => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  await untilCurrent(one);
  one.socket.disconnect();
  other.addRoom('Cellar');
  await eventually(() => expect(savedRooms()).toContain('Cellar'));
  expect(one.rooms()).not.toContain('Cellar');
  catchUp(one);
  await eventually(() => expect(one.rooms()).toContain('Cellar'));
});

it('does not undo others’ changes if the phone fell asleep right after a change of its own', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  for (const phone of [one, other]) await untilCurrent(phone);
  cloud.faults.add({ what: 'publishSettings', silent: true });
  other.addRoom('Cellar');
  await eventually(() => expect(savedRooms()).toContain('Cellar'));
  await pause();
  expect(one.rooms()).not.toContain('Cellar');
  one.addRoom('Attic');
  const getTime = Date.now;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => getTime() + 30_000);
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  clock.mockRestore();
  expect(savedRooms()).toContain('Cellar');
});

it('treats a response that arrives after the phone has slept as out of date', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  cloud.faults.add({ what: 'publishSettings', silent: true });
  const read = one.cloudService.syncDataFromCloud;
  const getTime = Date.now;
  let clock: { mockRestore(): void } | undefined;
  one.cloudService.syncDataFromCloud = async (token) => {
    one.cloudService.syncDataFromCloud = read;
    const answer = await read(token);
    other.addRoom('Cellar');
    await eventually(() => expect(savedRooms()).toContain('Cellar'));
    one.addRoom('Attic');
    clock = vi.spyOn(Date, 'now').mockImplementation(() => getTime() + 30_000);
    return answer;
  };
  one.readHome();
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  clock?.mockRestore();
  expect(savedRooms()).toContain('Cellar');
});

it('sends others no outdated home if the response to an upload arrives after the phone has slept', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  await untilCurrent(one);
  cloud.faults.add({ what: 'publishSettings', silent: true });
  const save = one.cloudService.syncDataToCloud;
  const getTime = Date.now;
  let clock: { mockRestore(): void } | undefined;
  one.cloudService.syncDataToCloud = async (...upload) => {
    one.cloudService.syncDataToCloud = save;
    await save(...upload);
    one.addRoom('Loft'); // so that the home differs from the uploaded one
    other.addRoom('Cellar');
    await eventually(() => expect(savedRooms()).toContain('Cellar'));
    await pause();
    clock = vi.spyOn(Date, 'now').mockImplementation(() => getTime() + 30_000);
    cloud.journal.clear();
  };
  one.addRoom('Attic');
  await eventually(() => expect(one.rooms()).toContain('Cellar'));
  clock?.mockRestore();
  const sent = cloud.journal.list('publishSettings').map(({ body }) => JSON.stringify(body));
  expect(sent.filter((home) => !home.includes('Cellar'))).toEqual([]);
});

it.each([
  ['at once', false],
  ['when it reaches the cloud again', true],
])('drops a new room %s if another phone has removed it', async (_, isAway) => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  for (const phone of [one, other]) await untilCurrent(phone);
  one.addRoom('Attic');
  await eventually(() => expect(other.rooms()).toContain('Attic'));
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  if (isAway) {
    one.proxy.block();
    await eventually(() => expect(one.socket.connected).toBe(false));
  }
  other.store.dispatch(other.roomActions.removeRoom('Attic'));
  await eventually(() => expect(savedRooms()).not.toContain('Attic'));
  one.proxy.open();
  await eventually(() => expect(one.rooms()).not.toContain('Attic'));
  await pause(); // in case a phone brings it back
  for (const names of [one.rooms(), other.rooms(), savedRooms()]) expect(names).not.toContain('Attic');
});

it('sends no more requests once the cloud rejects the login', async () => {
  const phone = await startAndLogIn(undefined, { refusedInBackground: 50 });
  await untilCurrent(phone);
  cloud.data.value.tokens = {};
  cloud.journal.clear();
  phone.addRoom('Attic');
  const { accountToken } = phone.store.getState().account;
  await eventually(() => expect(phone.isRefusedLogin(accountToken)).toBe(true));
  await pause(); // for requests in flight
  const asked = cloud.journal.list().length;
  await new Promise((resolve) => setTimeout(resolve, 2000));
  expect(cloud.journal.list().length).toBe(asked);
});

it('never overrides a user’s choice with a default', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  const { localDeviceId } = one.devices()[0]!;
  const fadeOn = (phone: Phone) => phone.store.getState().devices[localDeviceId]?.fade;
  // If a lamp's record has no fade yet, tiles fill in the one that the lamp reports.
  const { updateDeviceWithoutSync, updateDevice } = one.deviceActions;
  other.store.dispatch(updateDeviceWithoutSync({ localDeviceId, fade: { in: 0, out: 0 } }));
  one.store.dispatch(updateDevice({ localDeviceId, fade: { in: 2000, out: 0 } }));
  await eventually(() => expect(fadeOn(other)).toEqual({ in: 2000, out: 0 }));
  other.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  expect(fadeOn(one)).toEqual({ in: 2000, out: 0 });
});

it('reconnects the live channel after the cloud has closed it', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  cloud.io.disconnectSockets();
  await eventually(() => expect(one.socket.connected).toBe(false));
  await vi.waitFor(() => expect([one, other].map(({ socket }) => socket.connected)).toEqual([true, true]));
  await pause();
  one.addRoom('Attic');
  await eventually(() => expect(other.rooms()).toContain('Attic'));
});

it('syncs changes that were made before a reconnected channel was registered', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  one.socket.disconnect();
  one.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  cloud.faults.add({ what: 'register', delay: 600, times: 1 });
  cloud.journal.clear();
  one.socket.connect();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');
  other.addRoom('Cellar');
  const both = expect.arrayContaining(['Attic', 'Cellar']);
  for (const phone of [one, other]) await vi.waitFor(() => expect(phone.rooms()).toEqual(both));
  await eventually(() => expect(savedRooms()).toEqual(both));
});

describe('a device that the cloud does not know yet', () => {
  const newLamp = {
    localDeviceId: 'new',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    aesKey: 'k',
    name: 'New',
  };

  it('keeps its keys while it is being set up, whatever other phones change', async () => {
    const [one, other] = [await startAndLogIn(), await startAndLogIn()];
    one.store.dispatch(one.connectionActions.setOnboardingMode('running'));
    one.store.dispatch(one.deviceActions.addDevice({ ...newLamp, onboardingComplete: false }));
    const [known] = other.devices();
    other.store.dispatch(
      other.deviceActions.updateDevice({ localDeviceId: known!.localDeviceId, name: 'Renamed' }),
    );
    const name = () => one.store.getState().devices[known!.localDeviceId]?.name;
    await eventually(() => expect(name()).toBe('Renamed'));
    expect(one.store.getState().devices.new).toMatchObject({ aesKey: 'k' });
  });

  it('is saved with the next fetch if its setup could not save it', async () => {
    const [one, other] = [await startAndLogIn(), await startAndLogIn()];
    one.store.dispatch(
      one.deviceActions.addDevice({ ...newLamp, onboardingComplete: true, onBoardingError: 'cloudSync' }),
    );
    other.store.dispatch(
      other.deviceActions.updateDevice({ localDeviceId: other.devices()[0]!.localDeviceId, name: 'Renamed' }),
    );
    await eventually(() => expect(one.devices().map(({ name }) => name)).toContain('Renamed'));
    expect(one.store.getState().devices.new).toMatchObject({ onBoardingError: 'cloudSync' });

    one.readHome();
    await eventually(() => expect(saved().devices).toContainEqual({ ...newLamp, onboardingComplete: true }));
    await eventually(() => expect(one.store.getState().devices.new).not.toHaveProperty('onBoardingError'));
  });
});

it('replaces a device’s cloud id in all lists, and drops removed devices from them', async () => {
  const { store, devices, deviceActions, automationActions, noteCloudId } = await startAndLogIn();
  const [changed, removed] = devices().map(({ localDeviceId, productId }) => ({ localDeviceId, productId }));
  const service = { deviceType: 'light', state: { status: 'on' as const } };
  store.dispatch(
    automationActions.addAutomation({
      id: 'a',
      name: 'a',
      isEnabled: true,
      conditions: [],
      actions: [{ name: 'on', entityInfo: [changed!], service }],
      triggers: [{ name: 'on', device: { entityInfo: [changed!], service } }],
    }),
  );
  const ids = { localDeviceId: changed!.localDeviceId, cloudDeviceId: 'new id' };
  store.dispatch(deviceActions.updateDevice({ ...ids, debugId: 'test' }));
  noteCloudId(ids);
  store.dispatch(deviceActions.removeDevice(removed!));
  await eventually(() => {
    const { rooms, deviceGroups, automations } = saved();
    const members = [...rooms, ...deviceGroups].flatMap((owner) => owner.devices);
    const named = members.filter(({ localDeviceId }) => localDeviceId === ids.localDeviceId);
    expect(named.length).toBeGreaterThan(0);
    expect(new Set(named.map(({ cloudDeviceId }) => cloudDeviceId))).toEqual(new Set(['new id']));
    expect(members.map(({ localDeviceId }) => localDeviceId)).not.toContain(removed!.localDeviceId);
    expect(automations).toMatchObject([
      { actions: [{ entityInfo: [ids] }], triggers: [{ device: { entityInfo: [ids] } }] },
    ]);
  });
});

it('an automation that was saved just before its phone closed survives when others save theirs', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  await untilCurrent(other);
  const save = ({ saveAutomation }: Phone, id: string) =>
    saveAutomation(id, () => ({ id, name: id, isEnabled: true, triggers: [], actions: [], conditions: [] }));
  one.socket.disconnect(); // so that the others aren't notified
  await save(one, 'unheard');
  await one.shutDown();
  expect(other.store.getState().automations).toEqual({});
  await save(other, 'own');
  const ids = ['unheard', 'own'];
  expect(saved().automations.map(({ id }) => id)).toEqual(ids);
  expect(Object.keys(other.store.getState().automations)).toEqual(ids);
});

it('leaves no data of one account to the next', async () => {
  const [one, other] = [await startAndLogIn(), await startAndLogIn()];
  const automation = { id: 'a', name: 'a', isEnabled: true, triggers: [], actions: [], conditions: [] };
  one.store.dispatch(one.automationActions.addAutomation(automation));
  await eventually(() => expect(other.store.getState().automations).toHaveProperty('a'));
  const listeners = () =>
    cloud.io.sockets.adapter.rooms.get(one.getProfile(other.store.getState()).smoId as string)?.size;
  expect(listeners()).toBe(2);
  one.logOut();
  await eventually(() => expect(listeners()).toBe(1));
  other.addRoom('Attic');
  await eventually(() => expect(savedRooms()).toContain('Attic'));
  await pause(); // in case an event for the old account arrives
  const { rooms, devices, automations } = one.store.getState();
  expect({ rooms, devices, automations }).toEqual({ rooms: { list: [] }, devices: {}, automations: {} });

  const guest = await createCaller(cloud).register('guest@tovra.example');
  await one.logIn({ email: 'guest@tovra.example', password: 'long enough' });
  one.addRoom('Studio');
  const savedOfGuest = async () => (await guest('GET /settings')).body;
  await vi.waitFor(async () =>
    expect(await savedOfGuest()).toMatchObject({ rooms: [{ name: 'Studio' }], devices: [], automations: [] }),
  );
  expect(savedRooms()).not.toContain('Studio');
});

it('does not complete a login when the previous user’s last fetch ends', async () => {
  const { store, readHome, logOut, accountActions } = await startAndLogIn();
  cloud.faults.add({ what: 'GET /settings', delay: 200, times: 1 });
  cloud.journal.clear();
  readHome();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');
  logOut();
  store.dispatch(accountActions.setLoading(true));
  store.dispatch(accountActions.setAccountToken('next'));
  await pause();
  expect(store.getState().account.isLoading).toBe(true);
});

it('loses no changes of two phones that go offline and come back', async () => {
  const phones = [await startAndLogIn(), await startAndLogIn()];
  const random = createRandom(1038);
  const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)];
  const expected = new Set<string>();
  let count = 0;
  const add = (phone: Phone) => {
    const name = `${phones.indexOf(phone)}-${++count}`;
    expected.add(name);
    phone.addRoom(name);
  };
  const steps: ((phone: Phone) => void)[] = [
    add,
    add,
    (phone) => {
      const own = [...expected].filter((name) => name.startsWith(`${phones.indexOf(phone)}-`));
      const name = pick(own);
      if (!name) return;
      expected.delete(name);
      phone.store.dispatch(phone.roomActions.removeRoom(name));
    },
    (phone) => phone.proxy.block(),
    (phone) => phone.proxy.open(),
    (phone) => phone.readHome(),
    () => cloud.faults.add({ what: 'POST /settings', status: 503, times: 1 }),
    () => cloud.faults.add({ what: 'GET /settings', delay: 30, times: 1 }),
  ];
  for (let step = 0; step < 80; step++) {
    pick(steps)!(pick(phones)!);
    await new Promise((resolve) => setTimeout(resolve, 40));
  }
  cloud.faults.clear();
  for (const phone of phones) {
    phone.proxy.open();
    phone.socket.disconnect().connect();
    await eventually(() => expect(phone.socket.connected).toBe(true));
    await pause();
    add(phone);
    await eventually(() => expect(savedRooms()).toContain(`${phones.indexOf(phone)}-${count}`));
  }
  const all = [...expected].sort();
  const own = (names: string[]) => names.filter((name) => /^\d-/.test(name)).sort();
  await eventually(() => {
    expect(own(savedRooms())).toEqual(all);
    for (const phone of phones) expect(own(phone.rooms())).toEqual(all);
  });
});
