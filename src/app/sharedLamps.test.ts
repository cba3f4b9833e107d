import { beforeEach, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Phones share the records of their lamps. Some fields come from users, others from the lamps or the cloud.
beforeEach(() => startSharedHome());

it('the list of routines that a lamp still lacks is uploaded without a change by the user', async () => {
  const setMissingRoutines = (routinesRequireUpdate: number[]) =>
    alice.dispatch(deviceActions.updateDevice({ localDeviceId: 'Lamp 1', routinesRequireUpdate }));

  setMissingRoutines([201]);
  await letPhonesSync();
  expect(cloud.storedAccount.settings.devices[0]).toMatchObject({ routinesRequireUpdate: [201] });

  setMissingRoutines([]);
  await letPhonesSync();
  expect(cloud.storedAccount.settings.devices[0]).toMatchObject({ routinesRequireUpdate: [] });
});

it('the fade time that a user has chosen for a lamp wins over the one that the lamp reports', async () => {
  // Until a user has chosen a fade time, each phone stores the one that it gets from the lamp.
  const reported = { localDeviceId: 'Lamp 1', fade: { in: 0, out: 0 } };
  bob.dispatch(deviceActions.updateDeviceWithoutSync(reported));

  const chosen = { localDeviceId: 'Lamp 1', fade: { in: 2000, out: 0 } };
  alice.dispatch(deviceActions.updateDevice(chosen));
  await passTime(SECOND);
  expect(bob.device('Lamp 1')).toMatchObject(chosen);

  // With a new room, a phone uploads all lamps as well. That must not bring the reported time back.
  bob.addRoom('Attic');

  await expectInTheEnd({ devices: [chosen, 'Lamp 2', 'Lamp 3'] });
});

it('a lamp that its setup could not upload is uploaded when the phone next reads the home', async () => {
  await letPhonesSync(); // after that, phones only read the home for a reason
  const lamp = createColourLamp('new-lamp', { name: 'New lamp', aesKey: 'key', onboardingComplete: true });
  // The setup marks a lamp that it couldn't upload with this error.
  alice.dispatch(deviceActions.addDevice({ ...lamp, onBoardingError: 'cloudSync' }));
  bob.renameDevice('Lamp 1', 'Desk lamp');
  await passTime(SECOND);
  expect(alice.devices()).toEqual(['Desk lamp', 'Lamp 2', 'Lamp 3', 'New lamp']); // Bob's list lacks the new lamp.

  await untilDone(alice.readHome());
  await letPhonesSync();

  expect(cloud.storedAccount.settings.devices).toContainEqual(lamp);
  expect(alice.device('New lamp')).not.toHaveProperty('onBoardingError');
});

// A cancelled setup, for example, only removes the lamp itself.
it('when a phone uploads the home, it takes removed lamps out of rooms and groups', async () => {
  alice.dispatch(deviceActions.removeDevice({ localDeviceId: 'Lamp 1' }));

  await expectInTheEnd({
    rooms: [
      { name: 'Room 1', devices: [] },
      { name: 'Room 2', devices: ['Lamp 2'] },
      { name: 'Room 3', devices: ['Lamp 3'] },
    ],
    deviceGroups: [
      { name: 'Group 1', devices: ['Lamp 2', 'Lamp 3'] },
      { name: 'Group 2', devices: ['Lamp 3'] },
      { name: 'Group 3', devices: ['Lamp 2'] },
    ],
  });
});

it('if a lamp gets a new id from the cloud, its room, its groups and automations refer to that id', async () => {
  const lampIsOn = {
    entityInfo: [{ localDeviceId: 'Lamp 1', productId: ProductIds.E27_RGB }],
    service: { deviceType: 'light', state: { status: 'on' as const } },
  };
  const triggers = [{ name: 'on', device: lampIsOn }];
  await untilDone(carol.addAutomation('Evening', { triggers, actions: [{ name: 'on', ...lampIsOn }] }));

  cloud.faults.add({ what: 'POST /device', status: 200, body: { id: 'new-cloud-id' } });
  await untilDone(carol.registerDevice(carol.device('Lamp 1'), 'test'));
  await letPhonesSync();

  const { rooms, deviceGroups, automations } = cloud.storedAccount.settings;
  const lamp = expect.objectContaining({ localDeviceId: 'Lamp 1', cloudDeviceId: 'new-cloud-id' });
  expect(rooms[0]!.devices).toEqual([lamp]);
  expect(deviceGroups[1]!.devices).toContainEqual(lamp); // "Group 2"
  expect(automations.at(-1)).toMatchObject({
    triggers: [{ device: { entityInfo: [lamp] } }],
    actions: [{ entityInfo: [lamp] }],
  });
});
