import { expect, it } from 'vitest';
import {
  endLoginsInCloud,
  homeStatus,
  letCloudReturnHome,
  requestsInTwoSeconds,
  startLoggedInPhone,
  startPhoneWithoutHome,
  untilFirstUpload,
  untilLoginHasEnded,
} from './testing/logins';
import { cloud, roomsInCloud, settingsInCloud } from './testing/phonesOfOneCloud';

it('a phone that gets no home after its login shows the home as soon as the cloud returns it', async () => {
  const phone = await startPhoneWithoutHome();
  expect(homeStatus(phone)).toBe('unreachable');

  letCloudReturnHome();

  await expect.poll(() => homeStatus(phone)).toBe('known');
  expect(phone.devices()).toHaveLength(cloud.household.devices.length);
});

it('a room that is added on a phone without the home does not replace the home', async () => {
  const phone = await startPhoneWithoutHome();
  expect(roomsInCloud()).toEqual(['Kitchen', 'Living room', 'Bedroom']);

  letCloudReturnHome();
  phone.addRoom('Attic'); // before the phone has read the home

  await untilFirstUpload();
  await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
  expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
  expect(settingsInCloud().devices).toHaveLength(cloud.household.devices.length);
  expect(phone.devices()).toHaveLength(cloud.household.devices.length);
});

it('a phone sends no more requests once the cloud has ended its login', async () => {
  const phone = await startLoggedInPhone();

  endLoginsInCloud();
  phone.addRoom('Attic'); // The cloud refuses this request.
  await untilLoginHasEnded(phone);

  expect(await requestsInTwoSeconds()).toEqual([]);
});
