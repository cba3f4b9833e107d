import { expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { cloud, settingsInCloud, startPhone } from './testing/phonesOfOneCloud';

/* What the app itself changes in a home is uploaded without a change by the user. */

it('the list of routines that a lamp still lacks is uploaded without a change by the user', async () => {
  const phone = await startPhone();
  await phone.untilRead();
  const { localDeviceId } = phone.device('Kitchen lamp');
  const updateLamp = (fields: object) =>
    phone.dispatch(deviceActions.updateDevice({ localDeviceId, ...fields }));
  const lampInCloud = () =>
    settingsInCloud().devices.find((device) => device.localDeviceId === localDeviceId);

  updateLamp({ routinesRequireUpdate: [201] });
  await expect.poll(lampInCloud).toMatchObject({ routinesRequireUpdate: [201] });

  updateLamp({ routinesRequireUpdate: [] });
  await expect.poll(lampInCloud).toMatchObject({ routinesRequireUpdate: [] });
});

it('if a device gets a new id from the cloud, its room, its groups and automations refer to that id', async () => {
  const phone = await startPhone();
  const lamp = phone.device('Kitchen lamp');
  const { localDeviceId, productId } = lamp;
  const lampIsOn = {
    entityInfo: [{ localDeviceId, productId }],
    service: { deviceType: 'light', state: { status: 'on' as const } },
  };
  await phone.addAutomation('Evening', {
    triggers: [{ name: 'on', device: lampIsOn }],
    actions: [{ name: 'on', ...lampIsOn }],
  });

  const { registerDevice } = await import('#/communication/cloud/registerDevice');
  cloud.faults.add({ what: 'POST /device', status: 200, body: { id: 'new-cloud-id' } });
  await registerDevice(lamp, 'test');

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
