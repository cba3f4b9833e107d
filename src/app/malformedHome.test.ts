import { beforeEach, describe, expect, it } from 'vitest';
import { toDeviceRef } from '#/devices/deviceRef';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import type { Fault } from '../../simulated-home/server/faults';
import { cloud, type Phone, pause, settingsInCloud, startPhoneInUse } from './testing/phonesOfOneCloud';

/*
 * A phone reads a home that it can't understand completely, for example because another phone has a newer app. After any
 * change, it saves the whole home. Everything that the user hasn't changed must then stay as it is in the cloud.
 */

let phone: Phone;
beforeEach(async () => {
  phone = await startPhoneInUse();
  settingsInCloud().routines = [{ id: 201, name: 'Dusk', tasks: 'of a newer app' }];
  await phone.readCloud();
});

const insteadOfHome = (body: unknown) => ({ what: 'GET /settings', status: 200, body });

it.each([
  ['an empty object', () => insteadOfHome({})],
  ['null', () => insteadOfHome(null)],
  ['an error with status 200', () => insteadOfHome({ message: 'Too many requests' })],
  ['two empty lists', () => insteadOfHome({ routines: [], timers: [] })],
  [
    'fields of the wrong types',
    () => insteadOfHome({ devices: null, rooms: 'later', deviceGroups: { a: 1 } }),
  ],
  [
    'only one device, and no rooms',
    (home: SettingsDocument) => insteadOfHome({ ...home, devices: [home.devices[0]], rooms: [] }),
  ],
  [
    'devices without their secret keys',
    (home: SettingsDocument) => insteadOfHome({ ...home, devices: home.devices.map(removeKeys) }),
  ],
  ['the login page of a hotel’s Wi-Fi', () => ({ what: '* /*', page: 'Welcome to our hotel' })],
])('no data is lost if a phone saves changes while it gets %s instead of the home', (_, createFault) =>
  expectNothingIsLostDuring(createFault),
);

interface UnusualLamp {
  /** The fields that the cloud has at first. */
  stored: object;
  /** These fields as the phone shows them. */
  shown: object;
  /** These fields in the cloud after the phone has saved the home. By default, they haven't changed. */
  saved?: object;
}

describe.each<[string, UnusualLamp]>([
  [
    'a field and a state that only newer apps know',
    { stored: { mood: ['calm'], updateState: 'PAUSED' }, shown: { mood: ['calm'], updateState: 'PAUSED' } },
  ],
  ['a name in two languages', { stored: { name: { en: 'Lamp', de: 'Lampe' } }, shown: { name: undefined } }],
  [
    'a filter that can’t be converted to text, which a screen would try',
    { stored: { filterInfo: { modelNo: { toString: 1 } } }, shown: { filterInfo: undefined } },
  ],
  ['no product', { stored: { productId: undefined }, shown: { productId: '' } }],
  [
    'null as its product',
    { stored: { productId: null }, shown: { productId: '' }, saved: { productId: '' } },
  ],
  [
    'a number as its firmware version',
    {
      stored: { firmwareVersion: 3 },
      shown: { firmwareVersion: '3' },
      saved: { firmwareVersion: '3' },
    },
  ],
])('a lamp with %s', (_, { stored, shown, saved = stored }) => {
  it('is shown with all values that the phone can read', async () => {
    const lampBefore = lampOnPhone();
    Object.assign(lampInCloud(), stored);

    await phone.readCloud();

    expect(lampOnPhone()).toEqual({ ...lampBefore, ...shown });
  });

  it('has the right values in the cloud after the phone has saved the home', async () => {
    Object.assign(lampInCloud(), stored);
    const lampBefore = structuredClone(lampInCloud());

    await readAndSaveHome();

    expect(lampInCloud()).toEqual({ ...lampBefore, ...saved });
    expect(lampOnPhone()).toBeDefined();
  });
});

describe('a phone can save the home without changing', () => {
  it('a lamp that the phone can’t show, because its product is invalid', async () => {
    Object.assign(lampInCloud(), { productId: { family: 'lamp' } });
    const lampBefore = structuredClone(lampInCloud());

    await readAndSaveHome();

    expect(lampInCloud()).toEqual(lampBefore);
    expect(lampOnPhone()).toBeUndefined();
  });

  const routineOfNewerApp = { id: 201, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' };

  it('a routine of a newer app', async () => {
    settingsInCloud().routines = [routineOfNewerApp];

    await readAndSaveHome();

    expect(settingsInCloud().routines).toEqual([routineOfNewerApp]);
  });

  it('a routine of a newer app, even if the cloud returns empty lists at first', async () => {
    settingsInCloud().routines = [routineOfNewerApp];
    await phone.readCloud(); // Now the phone knows the routine.

    const emptyLists = {
      devices: [],
      rooms: [],
      deviceGroups: [],
      routines: [],
      timers: [],
      automations: [],
    };
    await expectNothingIsLostDuring((home) => insteadOfHome({ ...home, ...emptyLists }));

    expect(settingsInCloud().routines).toEqual([routineOfNewerApp]);
  });
});

// Recursive functions would fail on thousands of nested objects.
describe('changes are still saved if deeply nested data comes from', () => {
  /** Returns an object such as `{ a: { a: { a: 1 } } }`, with this many levels. */
  const nestObjects = (levels: number) => JSON.parse(`${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`);

  it('the cloud', async () => {
    Object.assign(lampInCloud(), { mood: nestObjects(4000) });
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);

    await expectAtticCanBeSaved();
  });

  it('a device', async () => {
    const { localDeviceId } = phone.device('Kitchen lamp');
    const { clientBasics } = await import('#/communication/managers/clientBasics');
    clientBasics({} as never).onRoutineListChange!(localDeviceId, [{ id: 7, ...nestObjects(6000) }]);
    expect(phone.device('Kitchen lamp')).toMatchObject({ routineInfoList: [{ id: 7 }] });

    await expectAtticCanBeSaved();
  });

  /** Expects a new room in the cloud, and on the phone after its app was closed and opened again. */
  async function expectAtticCanBeSaved() {
    phone.addRoom('Attic');
    await expect.poll(() => settingsInCloud().rooms.at(-1)).toMatchObject({ name: 'Attic' });
    await phone.closeApp();
    const reopenedPhone = await phone.reopenApp();
    expect(reopenedPhone.rooms()).toContain('Attic');
  }
});

const lampInCloud = () => settingsInCloud().devices[0]!;
const lampOnPhone = () => phone.store.getState().devices[lampInCloud().localDeviceId];
const removeKeys = (device: object) => ({ ...device, aesKey: null, accessToken: null });

/**
 * Makes the phone read and save the home while the cloud has a fault, and read it again afterwards. Expects that the cloud
 * then has the changed rooms, and everything else as before.
 */
async function expectNothingIsLostDuring(createFault: (home: SettingsDocument) => Fault): Promise<void> {
  const homeBefore = structuredClone(settingsInCloud());

  cloud.faults.add(createFault(homeBefore));
  await phone.readCloud();
  expect(phone.devices()).toHaveLength(homeBefore.devices.length);
  changeRooms();
  await pause(); // in case the phone saves the home now
  cloud.faults.clear();
  phone.readHome();

  await untilRoomsAreSaved(homeBefore);
  expect(settingsInCloud().devices).toEqual(homeBefore.devices);
  expect(settingsInCloud().routines).toEqual(homeBefore.routines);
}

/** Makes the phone save the home: creates the room "Attic", and moves the vacuum to the kitchen. */
function changeRooms(): void {
  phone.addRoom('Attic');
  const [kitchen] = phone.store.getState().rooms.list;
  const device = toDeviceRef(phone.device('Robot vacuum'));
  phone.store.dispatch(phone.roomActions.addDeviceToRoom({ id: kitchen!.id, device }));
}

/** Waits until the cloud has the changes of `changeRooms`, and all other rooms as before. */
async function untilRoomsAreSaved({ rooms: [kitchen, ...otherRooms], devices }: SettingsDocument) {
  const vacuum = toDeviceRef(devices.find(({ name }) => name === 'Robot vacuum')!);
  await expect
    .poll(() => settingsInCloud().rooms)
    .toEqual([
      { ...kitchen, devices: [...kitchen!.devices, vacuum] },
      ...otherRooms,
      expect.objectContaining({ name: 'Attic' }),
    ]);
}

/** Makes the phone read the home, and then save all of it. Expects that no device is lost or changed except the lamp. */
async function readAndSaveHome(): Promise<void> {
  const homeBefore = structuredClone(settingsInCloud());
  const [, ...otherDevices] = homeBefore.devices;
  await phone.readCloud();
  for (const { localDeviceId } of otherDevices)
    expect(phone.store.getState().devices).toHaveProperty(localDeviceId);
  changeRooms();
  await untilRoomsAreSaved(homeBefore);
  expect(settingsInCloud().devices.slice(1)).toEqual(otherDevices);
}
