import { describe, expect, it } from 'vitest';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  startPhone,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

const uploads = () => cloud.journal.list('POST /settings');

it('uploads a new room once, and shows it on the other phone', async () => {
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

it('uploads a room once that was added while the home was being read', async () => {
  const phone = await startPhone();
  cloud.faults.add({ what: 'publishSettings', silent: true });
  cloud.faults.add({ what: 'GET /settings', delay: 200, times: 1 });
  cloud.journal.clear();
  phone.readHome();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');

  phone.addRoom('Attic');

  await expect.poll(roomsInCloud).toContain('Attic');
  expect(phone.rooms()).toContain('Attic');
  await pause(); // in case the phone uploads it again
  expect(uploads()).toHaveLength(1);
});

it('drops a new room that another phone has removed', async () => {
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

it('uploads what other phones need to know about a device, even without a change by the user', async () => {
  const phone = await startPhone();
  await phone.untilRead();
  const { localDeviceId } = phone.device('Kitchen lamp');
  const note = (fields: object) =>
    phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, ...fields }));
  const deviceInCloud = () =>
    settingsInCloud().devices.find((device) => device.localDeviceId === localDeviceId);

  const routineClocks = { 201: { timeZone: 'Europe/Berlin', utcOffset: 60 } };
  note({ routineClocks });
  await expect.poll(deviceInCloud).toMatchObject({ routineClocks });

  note({ routinesRequireUpdate: [201] }); // the device still lacks a routine
  await expect.poll(deviceInCloud).toMatchObject({ routinesRequireUpdate: [201] });

  note({ routinesRequireUpdate: [] });
  await expect.poll(deviceInCloud).toMatchObject({ routinesRequireUpdate: [] });
});

it('keeps new Wi-Fi credentials while the cloud still has the old ones', async () => {
  const phone = await startPhone();
  phone.closeChannel();
  const credentials = { ssid: 'Garden', password: 'roses-and-tulips' };

  phone.store.dispatch(phone.wifiActions.setWifiCredentials(credentials));
  phone.addRoom('Attic');

  await expect.poll(() => settingsInCloud().configuration?.ssid).toBe('Garden');
  expect(phone.store.getState().wifi).toMatchObject(credentials);
});

it('never overrides a user’s choice with a default', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  const { localDeviceId } = phone.device('Kitchen lamp');
  const fadeOn = ({ store }: Phone) => store.getState().devices[localDeviceId]?.fade;
  // If a lamp's record has no fade yet, tiles fill in the one that the lamp reports.
  const reported = { localDeviceId, fade: { in: 0, out: 0 } };
  otherPhone.store.dispatch(otherPhone.deviceActions.updateDeviceWithoutSync(reported));

  const chosen = { localDeviceId, fade: { in: 2000, out: 0 } };
  phone.store.dispatch(phone.deviceActions.updateDevice(chosen));
  await expect.poll(() => fadeOn(otherPhone)).toEqual(chosen.fade);

  otherPhone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  expect(fadeOn(phone)).toEqual(chosen.fade);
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

  it('is uploaded when the home is read again if the setup could not upload it', async () => {
    const [phone, otherPhone] = await startTwoPhones();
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

it('takes a removed device out of its room and its groups', async () => {
  const phone = await startPhone();
  const lamp = phone.device('Kitchen lamp');
  const membersInCloud = () => {
    const { rooms, deviceGroups } = settingsInCloud();
    return [...rooms, ...deviceGroups].flatMap(({ devices }) => devices);
  };
  const isLamp = expect.objectContaining({ localDeviceId: lamp.localDeviceId });
  expect(membersInCloud()).toContainEqual(isLamp);

  phone.store.dispatch(phone.deviceActions.removeDevice(lamp));

  await expect.poll(membersInCloud).not.toContainEqual(isLamp);
});

it('replaces the cloud id of a device wherever the device is mentioned', async () => {
  const phone = await startPhone();
  const { localDeviceId, productId } = phone.device('Kitchen lamp');
  const switchedOn = {
    entityInfo: [{ localDeviceId, productId }],
    service: { deviceType: 'light', state: { status: 'on' as const } },
  };
  phone.store.dispatch(
    phone.automationActions.addAutomation({
      ...createAutomation('Evening'),
      triggers: [{ name: 'on', device: switchedOn }],
      actions: [{ name: 'on', ...switchedOn }],
    }),
  );

  const newIds = { localDeviceId, cloudDeviceId: 'new-cloud-id' };
  phone.store.dispatch(phone.deviceActions.updateDevice({ ...newIds, debugId: 'test' }));
  phone.noteCloudId(newIds);

  const mentionsInCloud = () => {
    const { rooms, deviceGroups, automations } = settingsInCloud();
    return {
      room: rooms[0]?.devices[0],
      group: deviceGroups[0]?.devices[0],
      trigger: automations[0]?.triggers?.[0]?.device?.entityInfo,
      action: automations[0]?.actions?.[0]?.entityInfo,
    };
  };
  await expect
    .poll(mentionsInCloud)
    .toMatchObject({ room: newIds, group: newIds, trigger: [newIds], action: [newIds] });
});
