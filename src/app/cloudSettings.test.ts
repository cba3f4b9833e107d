import { describe, expect, it } from 'vitest';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { createAutomation } from './testing/newRecords';
import {
  accountInCloud,
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

/* Phones upload each change of the home to the cloud, and notify the other phones of it. */

const uploads = () => cloud.journal.list('POST /settings');

describe('a new room is uploaded only once', () => {
  it('although the other phone receives it, too', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    cloud.journal.clear();

    phone.addRoom('Attic');

    await expect.poll(otherPhone.rooms).toContain('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');
    await pause(); // in case the other phone uploads it again
    // The id of an upload ends with the action that has caused it.
    const requestIds = uploads().map(({ headers }) => headers?.['x-request-id']);
    expect(requestIds).toEqual([expect.stringMatching(/^.{36}-rooms\/addRoom$/)]);
  });

  it('even if it was added while the phone read the home', async () => {
    const phone = await startPhone();
    cloud.faults.add({ what: 'publishSettings', silent: true }); // so that only uploads change the home in the cloud
    cloud.journal.clear();
    const response = phone.holdNextRead();
    phone.readHome();
    await response.isHandled;

    phone.addRoom('Attic');
    response.release();

    await expect.poll(roomsInCloud).toContain('Attic');
    expect(phone.rooms()).toContain('Attic');
    await pause(); // in case the phone uploads it again
    expect(uploads()).toHaveLength(1);
  });
});

it('a room disappears from all phones when one of them removes it', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  phone.addRoom('Attic');
  await expect.poll(otherPhone.rooms).toContain('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');

  otherPhone.removeRoom('Attic');

  await expect.poll(roomsInCloud).not.toContain('Attic');
  await expect.poll(phone.rooms).not.toContain('Attic');
  await pause(); // in case a phone brings the room back
  for (const rooms of [phone.rooms(), otherPhone.rooms(), roomsInCloud()])
    expect(rooms).not.toContain('Attic');
});

it('the list of routines that a lamp still lacks is uploaded without a change by the user', async () => {
  const phone = await startPhone();
  await phone.untilRead();
  const { localDeviceId } = phone.device('Kitchen lamp');
  const updateLamp = (fields: object) =>
    phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, ...fields }));
  const lampInCloud = () =>
    settingsInCloud().devices.find((device) => device.localDeviceId === localDeviceId);

  updateLamp({ routinesRequireUpdate: [201] });
  await expect.poll(lampInCloud).toMatchObject({ routinesRequireUpdate: [201] });

  updateLamp({ routinesRequireUpdate: [] });
  await expect.poll(lampInCloud).toMatchObject({ routinesRequireUpdate: [] });
});

it('a phone keeps new Wi-Fi credentials while the cloud still has the old ones', async () => {
  const phone = await startPhone();
  phone.closeChannel();
  const credentials = { ssid: 'Garden', password: 'roses-and-tulips' };

  phone.store.dispatch(phone.wifiActions.setWifiCredentials(credentials));
  phone.addRoom('Attic');

  await expect.poll(() => settingsInCloud().configuration?.ssid).toBe('Garden');
  expect(phone.store.getState().wifi).toMatchObject(credentials);
});

it('the fade time that a user has chosen for a lamp wins over the one that the lamp reports', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  const { localDeviceId } = phone.device('Kitchen lamp');
  const fadeOn = ({ store }: Phone) => store.getState().devices[localDeviceId]?.fade;

  // Until a user has chosen a fade time, each phone stores the one that it gets from the lamp.
  const reportedFade = { in: 0, out: 0 };
  const { deviceActions } = otherPhone;
  otherPhone.store.dispatch(deviceActions.updateDeviceWithoutSync({ localDeviceId, fade: reportedFade }));

  const chosenFade = { in: 2000, out: 0 };
  phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, fade: chosenFade }));
  await expect.poll(() => fadeOn(otherPhone)).toEqual(chosenFade);

  // With a new room, a phone uploads all lamps as well. That must not bring the reported time back.
  otherPhone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  expect(fadeOn(phone)).toEqual(chosenFade);
});

describe('a device that the cloud does not know yet', () => {
  const newLamp = createColourLamp('new-lamp', { name: 'New lamp', aesKey: 'key-of-new-lamp' });

  it('keeps its keys while it is being set up, whatever other phones change', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.store.dispatch(phone.connectionActions.setOnboardingMode('running'));
    phone.store.dispatch(phone.deviceActions.addDevice({ ...newLamp, onboardingComplete: false }));

    otherPhone.renameDevice('Kitchen lamp', 'Hob lamp');

    await expect.poll(() => phone.device('Hob lamp')).toBeDefined();
    expect(phone.store.getState().devices['new-lamp']).toMatchObject({ aesKey: 'key-of-new-lamp' });
  });

  it('is uploaded when the phone reads the home, if the setup could not upload it', async () => {
    const [phone, otherPhone] = await startTwoPhones({ settling: 60_000 }); // so they don't soon read the home again
    const readyLamp = { ...newLamp, onboardingComplete: true };
    phone.store.dispatch(phone.deviceActions.addDevice({ ...readyLamp, onBoardingError: 'cloudSync' }));
    otherPhone.renameDevice('Kitchen lamp', 'Hob lamp');
    await expect.poll(() => phone.device('Hob lamp')).toBeDefined();
    expect(phone.device('New lamp')).toMatchObject({ onBoardingError: 'cloudSync' });

    phone.readHome();

    await expect.poll(() => settingsInCloud().devices).toContainEqual(readyLamp);
    await expect.poll(() => phone.device('New lamp')).not.toHaveProperty('onBoardingError');
  });
});

it('a removed device is taken out of its room and its groups', async () => {
  const phone = await startPhone();
  const lamp = phone.device('Kitchen lamp');
  const isLamp = expect.objectContaining({ localDeviceId: lamp.localDeviceId });
  const membersInCloud = () => {
    const { rooms, deviceGroups } = settingsInCloud();
    return [...rooms, ...deviceGroups].flatMap(({ devices }) => devices);
  };
  expect(membersInCloud()).toContainEqual(isLamp);

  phone.store.dispatch(phone.deviceActions.removeDevice(lamp));

  await expect.poll(membersInCloud).not.toContainEqual(isLamp);
});

it('if a device gets a new id from the cloud, its room, its groups and automations refer to that id', async () => {
  const phone = await startPhone();
  const lamp = phone.device('Kitchen lamp');
  const { localDeviceId, productId } = lamp;
  const lampIsOn = {
    entityInfo: [{ localDeviceId, productId }],
    service: { deviceType: 'light', state: { status: 'on' as const } },
  };
  phone.store.dispatch(
    phone.automationActions.addAutomation({
      ...createAutomation('Evening'),
      triggers: [{ name: 'on', device: lampIsOn }],
      actions: [{ name: 'on', ...lampIsOn }],
    }),
  );

  cloud.faults.add({ what: 'POST /device', status: 200, body: { id: 'new-cloud-id' } });
  await phone.registerDevice(lamp, 'test');

  const mentionsInCloud = () => {
    const { rooms, deviceGroups, automations } = settingsInCloud();
    return {
      room: rooms[0]?.devices[0],
      group: deviceGroups[0]?.devices[0],
      trigger: automations[0]?.triggers?.[0]?.device?.entityInfo,
      action: automations[0]?.actions?.[0]?.entityInfo,
    };
  };
  const newIds = { localDeviceId, cloudDeviceId: 'new-cloud-id' };
  await expect
    .poll(mentionsInCloud)
    .toMatchObject({ room: newIds, group: newIds, trigger: [newIds], action: [newIds] });
});

it('an edited automation keeps its place, even if the cloud notifies phones before it responds', async () => {
  settingsInCloud().automations = ['Morning', 'Noon', 'Evening'].map(createAutomation);
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  const change = cloud.data.change.bind(cloud.data);
  cloud.data.change = (edit) => {
    change(edit);
    const { automations } = settingsInCloud();
    cloud.io.to(accountInCloud().smoId).emit('syncSettings', { automations });
  };

  await phone.saveAutomation('Noon', (stored) => ({ ...stored!, name: 'Lunch' }));

  await untilSynced(phone, otherPhone);
  expect(settingsInCloud().automations.map(({ name }) => name)).toEqual(['Morning', 'Lunch', 'Evening']);
  expect(phone.automations()).toEqual(['Morning', 'Lunch', 'Evening']);
  expect(otherPhone.automations()).toEqual(['Morning', 'Lunch', 'Evening']);
});
