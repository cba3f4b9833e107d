import { beforeEach, describe, expect, it } from 'vitest';
import { toDeviceRef } from '#/devices/deviceRef';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { returnInsteadOfHome } from './testing/cloudTroubles';
import {
  cloud,
  type Phone,
  pause,
  secretKeysOf,
  settingsInCloud,
  startPhone,
} from './testing/phonesOfOneCloud';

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

it.each<[string, (home: SettingsDocument) => void]>([
  ['an empty object', () => returnInsteadOfHome({})],
  ['null', () => returnInsteadOfHome(null)],
  ['an error with status 200', () => returnInsteadOfHome({ message: 'Too many requests' })],
  ['two empty lists', () => returnInsteadOfHome({ routines: [], timers: [] })],
  [
    'other values instead of lists',
    () => returnInsteadOfHome({ devices: null, rooms: 'later', deviceGroups: { a: 1 } }),
  ],
  [
    'only one device, and no rooms',
    ({ devices, ...home }) => returnInsteadOfHome({ ...home, devices: devices.slice(0, 1), rooms: [] }),
  ],
  [
    'devices without keys',
    ({ devices, ...home }) =>
      returnInsteadOfHome({
        ...home,
        devices: devices.map((device) => ({ ...device, aesKey: null, accessToken: null })),
      }),
  ],
  [
    'the login page of a hotel’s Wi-Fi',
    () => cloud.faults.add({ what: '* /*', page: 'Welcome to our hotel' }),
  ],
])('no data is lost while the cloud returns %s', async (_, damageResponses) => {
  const before = structuredClone(settingsInCloud());
  damageResponses(before);
  await phone.readCloud();
  expect(phone.devices()).toHaveLength(before.devices.length);

  addAtticAndMoveVacuumToKitchen();
  await pause(); // in case the phone saves a damaged home
  cloud.faults.clear();
  phone.readHome();

  await expectOnlyNewAtticAndMovedVacuum(before);
});

it('no data is lost while the cloud returns empty lists, not even a newer app’s routine', async () => {
  settingsInCloud().routines.push(routineOfNewerApp);
  await phone.readCloud();
  const before = structuredClone(settingsInCloud());
  const emptyLists = { devices: [], rooms: [], deviceGroups: [], routines: [], timers: [], automations: [] };
  returnInsteadOfHome({ ...before, ...emptyLists });
  await phone.readCloud();
  expect(phone.devices()).toHaveLength(before.devices.length);

  addAtticAndMoveVacuumToKitchen();
  await pause(); // in case the phone saves the empty lists
  cloud.faults.clear();
  phone.readHome();

  await expectOnlyNewAtticAndMovedVacuum(before);
});

describe('what this app can’t read stays as it is in the cloud', () => {
  it('if it is a routine', async () => {
    settingsInCloud().routines.push(routineOfNewerApp);
    const before = structuredClone(settingsInCloud());
    await phone.readCloud();

    addAtticAndMoveVacuumToKitchen();

    await expectOnlyNewAtticAndMovedVacuum(before);
  });

  it.each<[string, { stored: object; shown: object }]>([
    ['the name of a device', { stored: { name: { en: 'Lamp', de: 'Lampe' } }, shown: { name: undefined } }],
    [
      'a new field and a new state of a device',
      {
        stored: { mood: ['calm'], updateState: 'PAUSED' },
        shown: { mood: ['calm'], updateState: 'PAUSED' },
      },
    ],
    [
      // It can't be converted to text.
      'a filter that would crash a screen',
      { stored: { filterInfo: { modelNo: { toString: 1 } } }, shown: { filterInfo: undefined } },
    ],
    ['a device without a product', { stored: { productId: undefined }, shown: { productId: '' } }],
  ])('if it is %s', async (_, { stored, shown }) => {
    Object.assign(lampInCloud(), stored);
    const before = structuredClone(settingsInCloud());
    await phone.readCloud();
    expectLampOnPhone(shown);

    addAtticAndMoveVacuumToKitchen();

    await expectOnlyNewAtticAndMovedVacuum(before);
  });

  it('if it is a device that the phone can’t show, because its product is invalid', async () => {
    Object.assign(lampInCloud(), { productId: { family: 'lamp' } });
    const before = structuredClone(settingsInCloud());
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(before.devices.length - 1);
    expect(phone.store.getState().devices).not.toHaveProperty(lampInCloud().localDeviceId);

    addAtticAndMoveVacuumToKitchen();

    await expectOnlyNewAtticAndMovedVacuum(before);
  });
});

it.each([
  [
    'a firmware version that is a number',
    { stored: { firmwareVersion: 3 }, right: { firmwareVersion: '3' } },
  ],
  ['a product that is null', { stored: { productId: null }, right: { productId: '' } }],
])('%s is corrected on the phone and in the cloud', async (_, { stored, right }) => {
  Object.assign(lampInCloud(), stored);
  const { devices, ...before } = structuredClone(settingsInCloud());
  await phone.readCloud();
  expectLampOnPhone(right);

  addAtticAndMoveVacuumToKitchen();

  const [lamp, ...otherDevices] = devices;
  await expectOnlyNewAtticAndMovedVacuum({ ...before, devices: [{ ...lamp!, ...right }, ...otherDevices] });
});

describe('changes are still saved in the cloud and on the phone if there are thousands of nested objects', () => {
  const nest = (levels: number) => JSON.parse(`${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`);

  it('in a device that the cloud returns', async () => {
    Object.assign(lampInCloud(), { mood: nest(4000) });
    await phone.readCloud();
    expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);

    phone.addRoom('Attic');

    await expectSavedAttic();
  });

  it('in the list of routines that a device sends', async () => {
    await receiveRoutineList('Kitchen lamp', [{ id: 7, ...nest(6000) }]);
    expect(phone.device('Kitchen lamp')).toMatchObject({ routineInfoList: [{ id: 7 }] });

    phone.addRoom('Attic');

    await expectSavedAttic();
  });

  async function receiveRoutineList(sender: string, routines: { id: number }[]) {
    const { clientBasics } = await import('#/communication/managers/clientBasics');
    clientBasics({} as never).onRoutineListChange!(phone.device(sender).localDeviceId, routines);
  }

  async function expectSavedAttic() {
    await expect.poll(() => settingsInCloud().rooms.at(-1)).toMatchObject({ name: 'Attic' });
    await phone.closeApp();
    const reopenedPhone = await phone.reopenApp();
    expect(reopenedPhone.rooms()).toContain('Attic');
  }
});

const routineOfNewerApp = { id: 201, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' };

/** The record of the kitchen lamp in the cloud. Its room is the first one. */
const lampInCloud = () => settingsInCloud().devices[0]!;

/** Expects that the phone shows all devices, and the lamp with these fields. Those that are undefined may be missing. */
function expectLampOnPhone(fields: object): void {
  expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);
  const lamp = phone.devices().find(({ localDeviceId }) => localDeviceId === lampInCloud().localDeviceId);
  expect(lamp).toBeDefined();
  expect(lamp).toEqual({ ...lamp, ...fields });
}

/** Changes the list of rooms, and the room of the lamp. */
function addAtticAndMoveVacuumToKitchen(): void {
  const [kitchen] = phone.store.getState().rooms.list;
  const vacuum = toDeviceRef(phone.device('Robot vacuum'));
  phone.addRoom('Attic');
  phone.store.dispatch(phone.roomActions.addDeviceToRoom({ id: kitchen!.id, device: vacuum }));
}

/** Waits until the cloud has these two changes, and expects everything else there as before. */
async function expectOnlyNewAtticAndMovedVacuum(before: SettingsDocument): Promise<void> {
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
  expect(secretKeysOf(settingsInCloud())).toEqual(secretKeysOf(before));
}
