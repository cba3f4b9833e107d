import { beforeEach, describe, expect, it } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import { toDeviceRef } from '#/devices/deviceRef';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { cloud, keysOf, type Phone, pause, settingsInCloud, startPhone } from './testing/phonesOfOneCloud';

/*
 * The cloud returns a home that is damaged, or that contains what only newer apps understand. Phones must neither lose
 * data nor delete any in the cloud when they save their next changes.
 */

let phone: Phone;
beforeEach(async () => {
  phone = await startPhone();
  phone.addRoom('Cellar'); // the cloud has change times only from the first change on
  await expect.poll(phone.hasUnsavedChanges).toBe(false);
});

describe('keeps the whole home, and saves only its own changes, while the cloud returns', () => {
  it.each<[string, (settings: SettingsDocument) => object | null]>([
    ['an empty object', () => ({})],
    ['null', () => null],
    ['an error with status 200', () => ({ message: 'Too many requests' })],
    ['only two lists, both empty', () => ({ routines: [], timers: [] })],
    ['other values instead of lists', () => ({ devices: null, rooms: 'later', deviceGroups: { a: 1 } })],
    [
      'only one device, and no rooms',
      ({ devices, ...settings }) => ({ ...settings, devices: devices.slice(0, 1), rooms: [] }),
    ],
    [
      'devices without keys',
      ({ devices, ...settings }) => ({
        ...settings,
        devices: devices.map((device) => ({ ...device, aesKey: null, accessToken: null })),
      }),
    ],
  ])('%s', async (_, createResponse) => {
    const before = structuredClone(settingsInCloud());
    cloud.faults.add({ what: 'GET /settings', status: 200, body: createResponse(before) });
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(before.devices.length);

    await changeRooms();

    await expectOnlyChangedRooms(before);
  });

  it('the login page of a hotel’s Wi-Fi', async () => {
    const before = structuredClone(settingsInCloud());
    cloud.faults.add({ what: '* /*', page: 'Welcome to our hotel' });
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(before.devices.length);

    await changeRooms();

    await expectOnlyChangedRooms(before);
  });

  it('only empty lists, although it has a routine that this app can’t read', async () => {
    storeRoutineOfNewerApp();
    await phone.readCloud();
    const before = structuredClone(settingsInCloud());
    const emptyLists = mapEntries({ ...before }, (part) => (Array.isArray(part) ? [] : part));
    cloud.faults.add({ what: 'GET /settings', status: 200, body: emptyLists });
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(before.devices.length);

    await changeRooms();

    await expectOnlyChangedRooms(before);
  });
});

describe('leaves as it is in the cloud', () => {
  it('a routine that this app can’t read', async () => {
    storeRoutineOfNewerApp();
    const before = structuredClone(settingsInCloud());
    await phone.readCloud();

    await changeRooms();

    await expectOnlyChangedRooms(before);
  });

  it.each<[string, { stored: object; shown: object }]>([
    [
      'a name that only newer apps can read',
      { stored: { name: { en: 'Lamp', de: 'Lampe' } }, shown: { name: undefined } },
    ],
    [
      'a field and a state that only newer apps know',
      {
        stored: { mood: ['calm'], updateState: 'PAUSED' },
        shown: { mood: ['calm'], updateState: 'PAUSED' },
      },
    ],
    [
      'a filter that would crash a screen',
      { stored: { filterInfo: { modelNo: { toString: 1 } } }, shown: { filterInfo: undefined } },
    ],
    ['no product', { stored: { productId: undefined }, shown: { productId: '' } }],
  ])('a device with %s', async (_, { stored, shown }) => {
    Object.assign(lampInCloud(), stored);
    const before = structuredClone(settingsInCloud());
    await phone.readCloud();
    expectShownLamp(shown);

    await changeRooms();

    await expectOnlyChangedRooms(before);
  });

  it('a device with an invalid product, which the phone can’t show', async () => {
    Object.assign(lampInCloud(), { productId: { family: 'lamp' } });
    const before = structuredClone(settingsInCloud());
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(before.devices.length - 1);
    expect(phone.store.getState().devices).not.toHaveProperty(lampInCloud().localDeviceId);

    await changeRooms();

    await expectOnlyChangedRooms(before);
  });
});

it.each([
  ['a number as the firmware version', { stored: { firmwareVersion: 3 }, right: { firmwareVersion: '3' } }],
  ['null as the product', { stored: { productId: null }, right: { productId: '' } }],
])('corrects %s of a device, on the phone as well as in the cloud', async (_, { stored, right }) => {
  Object.assign(lampInCloud(), stored);
  const before = structuredClone(settingsInCloud());
  await phone.readCloud();
  expectShownLamp(right);

  await changeRooms();

  const [lamp, ...others] = before.devices;
  await expectOnlyChangedRooms({ ...before, devices: [{ ...lamp!, ...right }, ...others] });
});

describe('saves changes and stores them on the phone, although there are deeply nested values', () => {
  const nest = (levels: number) => JSON.parse(`${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`);

  it('in a device that the cloud returns', async () => {
    Object.assign(lampInCloud(), { mood: nest(4000) });
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);

    await expectToSaveRoom();
  });

  it('in the list of routines that a device sends', async () => {
    const { clientBasics } = await import('#/communication/managers/clientBasics');
    const { localDeviceId } = phone.device('Kitchen lamp');
    clientBasics({} as never).onRoutineListChange!(localDeviceId, [{ id: 7, ...nest(6000) }]);
    expect(phone.device('Kitchen lamp')).toMatchObject({ routineInfoList: [{ id: 7 }] });

    await expectToSaveRoom();
  });

  async function expectToSaveRoom() {
    phone.addRoom('Attic');
    await expect.poll(() => settingsInCloud().rooms.at(-1)).toMatchObject({ name: 'Attic' });
    await phone.shutDown();
    const reopenedPhone = await phone.reopen();
    expect(reopenedPhone.rooms()).toContain('Attic');
  }
});

/** The record of the kitchen lamp in the cloud. Its room is the first one. */
const lampInCloud = () => settingsInCloud().devices[0]!;

function storeRoutineOfNewerApp(): void {
  settingsInCloud().routines.push({ id: 201, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' });
}

/** Expects that the phone shows all devices, and the lamp with these fields. Those that are undefined may be missing. */
function expectShownLamp(fields: object): void {
  expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);
  const lamp = phone.devices().find(({ localDeviceId }) => localDeviceId === lampInCloud().localDeviceId);
  expect(lamp).toBeDefined();
  expect(lamp).toEqual({ ...lamp, ...fields });
}

/** Adds a room, and moves the robot vacuum to the kitchen. The cloud's responses are right again afterwards. */
async function changeRooms(): Promise<void> {
  const [kitchen] = phone.store.getState().rooms.list;
  const vacuum = toDeviceRef(phone.device('Robot vacuum'));
  phone.addRoom('Attic');
  phone.store.dispatch(phone.roomActions.addDeviceToRoom({ id: kitchen!.id, device: vacuum }));
  await pause(); // until the phone has tried to save this
  cloud.faults.clear();
  phone.readHome();
}

/** Expects that `changeRooms` has changed nothing else in the cloud. */
async function expectOnlyChangedRooms(before: SettingsDocument): Promise<void> {
  const [kitchen, ...otherRooms] = before.rooms;
  const vacuum = toDeviceRef(before.devices.find(({ name }) => name === 'Robot vacuum')!);
  await expect
    .poll(() => settingsInCloud().rooms)
    .toEqual([
      { ...kitchen, devices: [...kitchen!.devices, vacuum] },
      ...otherRooms,
      expect.objectContaining({ name: 'Attic' }),
    ]);
  expect(lampInCloud()).toEqual(before.devices[0]);
  expect(settingsInCloud().routines).toEqual(before.routines);
  expect(keysOf(settingsInCloud())).toEqual(keysOf(before));
}
