import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { createCaller } from '../../simulated-home/testing/createCaller';
import {
  cloud,
  eventually,
  folder,
  pause,
  startAndLogIn,
  startPhone,
  untilCurrent,
} from './testing/phonesOfOneCloud';

const accountOf = (email: string) => cloud.data.value.accounts.find((account) => account.email === email)!;
const saved = () => accountOf(cloud.demoAccount.email).settings;
const keysOf = ({ devices }: SettingsDocument) =>
  devices.map(({ localDeviceId, aesKey, accessToken }) => ({ localDeviceId, aesKey, accessToken }));

/** The first device of the first room. */
const deviceOf = ({ rooms, devices }: SettingsDocument) =>
  devices.find(({ localDeviceId }) => localDeviceId === rooms[0]!.devices[0]!.localDeviceId)!;
const changeDevice = (fields: object) => (settings: SettingsDocument) =>
  Object.assign(deviceOf(settings), fields);

interface MalformedResponse {
  /** The response that replaces the settings. A function gets the settings, and returns the response. */
  answer?: object | null | ((settings: SettingsDocument) => object);
  /** A web page that is returned for every request, as a hotel's Wi-Fi does. */
  page?: string;
  /** Changes the settings in the cloud itself, as another app might. */
  changeCloud?: (settings: SettingsDocument) => unknown;
  /** What the phone shows of the device, or null if it leaves the device out. */
  shows?: object | null;
  /** Fields that the phone also corrects in the cloud. */
  corrects?: object;
}

const malformedResponses: Record<string, MalformedResponse> = {
  'an empty object': { answer: {} },
  null: { answer: null },
  'the login page of a hotel’s Wi-Fi': { page: 'Welcome to our hotel' },
  'an error with status 200': { answer: { message: 'Too many requests' } },
  'only two lists, both empty': { answer: { routines: [], timers: [] } },
  'only empty lists, although a newer app has stored a routine': {
    changeCloud: ({ routines }) =>
      routines.push({ id: 201, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' }),
    answer: (settings) => mapEntries({ ...settings }, (part) => (Array.isArray(part) ? [] : part)),
  },
  'only one device, and no rooms': {
    answer: ({ devices, ...settings }) => ({ ...settings, devices: devices.slice(0, 1), rooms: [] }),
  },
  'devices without keys': {
    answer: ({ devices, ...settings }) => ({
      ...settings,
      devices: devices.map((device) => ({ ...device, aesKey: null, accessToken: null })),
    }),
  },
  'other values instead of lists': { answer: { devices: null, rooms: 'later', deviceGroups: { a: 1 } } },
  'a number as a firmware version': {
    changeCloud: changeDevice({ firmwareVersion: 3 }),
    shows: { firmwareVersion: '3' },
    corrects: { firmwareVersion: '3' },
  },
  'a device name that only newer apps can read': {
    changeCloud: changeDevice({ name: { en: 'Lamp', de: 'Lampe' } }),
    shows: { name: undefined },
  },
  'a field and a state that only newer apps know': {
    changeCloud: changeDevice({ updateState: 'PAUSED', mood: ['calm'] }),
    shows: { updateState: 'PAUSED', mood: ['calm'] },
  },
  'a filter that would crash a screen': {
    changeCloud: changeDevice({ filterInfo: { modelNo: { toString: 1 } } }),
    shows: { filterInfo: undefined },
  },
  'a device without a product': {
    changeCloud: changeDevice({ productId: undefined }),
    shows: { productId: '' },
  },
  'null as the product of a device': {
    changeCloud: changeDevice({ productId: null }),
    shows: { productId: '' },
    corrects: { productId: '' },
  },
  'a device with an invalid product': {
    changeCloud: changeDevice({ productId: { family: 'lamp' } }),
    shows: null,
  },
  'a malformed routine': {
    changeCloud: ({ routines }) =>
      routines.push({ id: 201, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' }),
  },
};

it.each(Object.entries(malformedResponses))(
  'a phone loses no data, and deletes none in the cloud, if the cloud returns %s',
  async (_, { answer, page, changeCloud, shows = {}, corrects }) => {
    const phone = await startAndLogIn();
    // The cloud has no change times until the phone has made its first change.
    phone.addRoom('Cellar');
    await eventually(() => expect(phone.hasUnsavedChanges()).toBe(false));
    changeCloud?.(saved());
    await phone.readCloud();
    const before = structuredClone(saved());
    const [room, device] = [before.rooms[0]!, deviceOf(before)];
    const body = typeof answer === 'function' ? answer(before) : answer;
    if (body !== undefined) cloud.faults.add({ what: 'GET /settings', status: 200, body });
    if (page) cloud.faults.add({ what: '* /*', page });
    await phone.readCloud();
    const shown = phone.devices().find(({ localDeviceId }) => localDeviceId === device.localDeviceId);
    if (shows) expect({ ...shown, ...shows }).toEqual(shown);
    else expect(shown).toBeUndefined();
    expect(phone.devices()).toHaveLength(before.devices.length - (shows ? 0 : 1));

    const { localDeviceId, cloudDeviceId, productId } = before.devices.at(-1)!;
    const newcomer = { localDeviceId, cloudDeviceId, productId };
    phone.addRoom('Attic');
    phone.store.dispatch(phone.roomActions.addDeviceToRoom({ id: room.id, device: newcomer }));
    await pause();
    cloud.faults.clear();
    phone.readHome();
    const members = [...room.devices.filter((member) => member.localDeviceId !== localDeviceId), newcomer];
    await eventually(() => {
      expect(saved().rooms[0]).toEqual({ ...room, devices: members });
      expect(saved().rooms.at(-1)).toMatchObject({ name: 'Attic' });
    });
    expect(keysOf(saved())).toEqual(keysOf(before));
    expect(deviceOf(saved())).toEqual({ ...device, ...corrects });
    expect(saved().routines).toEqual(before.routines);
  },
);

it('deeply nested values from the cloud or from a device cause no loss of data', async () => {
  const nested = (levels: number) => JSON.parse(`${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`);
  changeDevice({ mood: nested(4000) })(saved());
  const phone = await startAndLogIn();
  expect(phone.devices()).toHaveLength(saved().devices.length);
  const { clientBasics } = await import('#/communication/managers/clientBasics');
  const { localDeviceId } = phone.devices()[0]!;
  clientBasics({} as never).onRoutineListChange!(localDeviceId, [{ id: 7, ...nested(6000) }]);
  expect(phone.devices()[0]).toMatchObject({ routineInfoList: [{ id: 7 }] });
  phone.addRoom('Attic');
  await eventually(() => expect(saved().rooms.at(-1)).toMatchObject({ name: 'Attic' }));
  await phone.close();
  expect((await phone.reopen()).rooms()).toContain('Attic');
});

it('accepts numbers as ids and dates, and sends a customer’s numeric id back unchanged', async () => {
  Object.assign(accountOf(cloud.demoAccount.email), { smoId: 4711 });
  const phone = await startAndLogIn(); // resolves once the cloud has registered the phone with that number
  const { registerDevice } = await import('#/communication/cloud/registerDevice');
  const { AirPuvraFilterStatusService: filters } = await import(
    '#/communication/cloud/api/airPuvraFilterStatusService'
  );
  const validUntil = Date.now() + 180 * 86_400_000;
  cloud.faults.add({ what: 'POST /device', status: 200, body: { id: 12 } });
  cloud.faults.add({ what: 'POST /qr-code-devices', status: 200, body: { validUntil } });
  const purifier = { localDeviceId: 'new', productId: 'purifier', onboardingComplete: true };
  phone.store.dispatch(phone.deviceActions.addDevice(purifier));
  await registerDevice(purifier, 'test');
  expect(phone.store.getState().devices.new).toMatchObject({ cloudDeviceId: '12' });
  const token = phone.getAccountToken(phone.store.getState());
  expect(await filters.createRelationWithFilterCodeAndLocalDeviceId(token, 'F1', 'new')).toEqual({
    validUntil,
  });
});

it.each([
  ['an empty document', { status: 200, body: {} }],
  ['null', { status: 200, body: null }],
  ['nothing', { status: 204 }],
])(
  'saves the first room of a new account if the cloud returns %s, even after a restart',
  async (_, answer) => {
    await createCaller(cloud).register('guest@tovra.example');
    cloud.faults.add({ what: 'GET /settings', ...answer });
    const phoneFolder = await mkdtemp(join(folder, 'phone-'));
    const phone = await startPhone(phoneFolder);
    await phone.logIn({ email: 'guest@tovra.example', password: 'long enough' });
    phone.proxy.block();
    phone.addRoom('Studio');
    await phone.close();

    const savedRooms = () => accountOf('guest@tovra.example').settings.rooms.map(({ name }) => name);
    expect(savedRooms()).toEqual([]);
    const again = await startPhone(phoneFolder);
    await eventually(() => expect(savedRooms()).toEqual(['Studio']));
    expect(again.rooms()).toEqual(['Studio']);
  },
);

it('a phone that logs in while the cloud briefly lacks the home does not overwrite it', async () => {
  const phone = await startAndLogIn();
  phone.addRoom('Cellar');
  await eventually(() => expect(saved().rooms.at(-1)).toMatchObject({ name: 'Cellar' }));
  const { devices, configuration } = structuredClone(saved());
  cloud.faults.add({ what: 'GET /settings', status: 200, body: { devices: [], configuration } });
  const newcomer = await startAndLogIn();
  newcomer.addRoom('Attic');
  await pause();
  expect(saved().devices).toEqual(devices);
  cloud.faults.clear();
  await eventually(() => expect(saved().rooms.at(-1)).toMatchObject({ name: 'Attic' }));
  expect(saved().devices).toEqual(devices);
  expect(newcomer.devices()).toHaveLength(devices.length);
});

it('a phone that got only some lists after its login keeps the others in the cloud', async () => {
  const devices = keysOf(saved());
  cloud.faults.add({ what: 'GET /settings', status: 200, body: { rooms: [] } });
  const phone = await startAndLogIn();
  phone.addRoom('Attic');
  await eventually(() => expect(saved().rooms.map(({ name }) => name)).toEqual(['Attic']));
  await pause();
  expect(keysOf(saved())).toEqual(devices);
});

it('treats lists that the cloud leaves out as empty, and does not request them again and again', async () => {
  const phone = await startAndLogIn();
  phone.connectionTimeouts.settling = 300;
  await untilCurrent(phone);
  const automation = { id: 'a', name: 'a', isEnabled: true, triggers: [], actions: [], conditions: [] };
  await phone.saveAutomation('a', () => automation);
  phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false));
  const { devices, rooms } = saved();
  cloud.faults.add({ what: 'GET /settings', status: 200, body: { devices, rooms } });
  phone.readHome();
  await eventually(() => expect(phone.store.getState().deviceGroups.list).toEqual([]));
  expect(phone.store.getState().automations).toEqual({ a: automation });

  await eventually(() => expect(phone.isQuiet()).toBe(true));
  cloud.journal.clear();
  await pause();
  await pause();
  expect(cloud.journal.list('GET /settings')).toEqual([]);
});

it('a malformed part of a profile, a list of slots or a product configuration affects nothing but itself', async () => {
  const phone = await startAndLogIn();
  const { authService } = await import('#/communication/cloud/api/authService');
  const { fetchDeviceConfig } = await import('#/devices/products/fetchDeviceConfig');
  const { identAnswerSchema } = await import('#/onboarding/deviceAnswers');
  const token = phone.getAccountToken(phone.store.getState());
  const { isConfirmedEmail: _, ...profile } = await authService.profile(token);
  cloud.faults.add({ what: 'GET /auth/profile', status: 200, body: { ...profile, locale: null } });
  expect(await authService.profile(token)).toEqual({ ...profile, locale: undefined });

  const slots = { deviceId: 'lamp', routines: [{ id: 201 }] };
  const odd = { id: { toString: 1 } };
  const firstCommandResponse = [{ ...slots, routines: [odd, { id: 201 }] }, { deviceId: odd }];
  cloud.faults.add({ what: 'POST /device/batch/command', status: 200, body: { firstCommandResponse } });
  expect(await phone.cloudService.sendBatchCommand(token, [])).toEqual({ firstCommandResponse: [slots] });

  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };
  const config = { productId: 'lamp', deviceTypeId: 'light' };
  const body = {
    ...config,
    deviceTraits: [{ trait: 'new' }, power],
    widgets: [tile, { widget: 'new' }],
  };
  cloud.faults.add({ what: 'GET /config/product/lamp', status: 200, body });
  expect(await fetchDeviceConfig('lamp')).toEqual({ ...config, deviceTraits: [power], widgets: [tile] });

  const ident = { unit_id: '1', product_id: 'lamp', fw_version: 'V1', hw_version: '3', manufacturer_id: '' };
  expect(identAnswerSchema.parse({ ident }).ident).toMatchObject(ident);
});
