import { beforeEach, describe, it } from 'vitest';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { returnInsteadOfHome } from './testing/cloudTroubles';
import { cloud, type Phone, startPhoneInUse } from './testing/phonesOfOneCloud';
import {
  changeRooms,
  copyHomeInCloud,
  expectOnlyRoomsChanged,
  letCloudReturnHomeAgain,
  readWithoutLosingDevices,
} from './testing/savedHome';

describe('no data is lost if a phone saves changes while', () => {
  let phone: Phone;
  beforeEach(async () => {
    phone = await startPhoneInUse();
  });

  it.each<[string, (home: SettingsDocument) => unknown]>([
    ['an empty object', () => ({})],
    ['null', () => null],
    ['an error with status 200', () => ({ message: 'Too many requests' })],
    ['two empty lists', () => ({ routines: [], timers: [] })],
    ['fields of the wrong types', () => ({ devices: null, rooms: 'later', deviceGroups: { a: 1 } })],
    ['only one device, and no rooms', (home) => ({ ...home, devices: [home.devices[0]], rooms: [] })],
    ['devices without their secret keys', (home) => ({ ...home, devices: home.devices.map(removeKeys) })],
  ])('the cloud returns %s instead of the whole home', async (_, createResponse) => {
    const homeBefore = copyHomeInCloud();

    returnInsteadOfHome(createResponse(homeBefore));
    await readWithoutLosingDevices(phone);
    changeRooms(phone); // makes the phone save the home
    await letCloudReturnHomeAgain(phone);

    await expectOnlyRoomsChanged(homeBefore);
  });

  it('a hotel’s Wi-Fi returns its login page instead of every response', async () => {
    const homeBefore = copyHomeInCloud();

    cloud.faults.add({ what: '* /*', page: 'Welcome to our hotel' });
    await readWithoutLosingDevices(phone);
    changeRooms(phone);
    await letCloudReturnHomeAgain(phone);

    await expectOnlyRoomsChanged(homeBefore);
  });
});

const removeKeys = (device: object) => ({ ...device, aesKey: null, accessToken: null });
