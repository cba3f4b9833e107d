import { expect, it } from 'vitest';
import { createWakeupRoutine as createAlarm } from '#/control/testing/schedules';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import {
  cloud,
  home,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  untilSynced,
} from './testing/phonesOfOneCloud';

const NEW_ALARM = 201;
const DELETED_ALARM = 230;

// Phones remove alarms from a lamp if the cloud doesn't have them. Before that, they have to read the cloud again.
it('a phone removes a deleted alarm from a lamp, but keeps one that it does not know yet', async () => {
  await putOnKitchenLamp(NEW_ALARM);
  await putOnKitchenLamp(DELETED_ALARM);
  expect(alarmsOnKitchenLamp()).toEqual([NEW_ALARM, DELETED_ALARM]);
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  const alarmsOnPhone = () => Object.keys(phone.store.getState().routines).map(Number);

  // The phone isn't notified of the new alarm.
  settingsInCloud().routines.push(createAlarm([kitchenLamp().deviceId], { id: NEW_ALARM }));
  expect(alarmsOnPhone()).toEqual([]);
  phone.connectDevices();

  // The phone checks the lamps some ten seconds after its start.
  await expect.poll(alarmsOnKitchenLamp, { timeout: 60_000 }).toEqual([NEW_ALARM]);
  await untilSynced(phone);
  expect(alarmsOnKitchenLamp()).toEqual([NEW_ALARM]);
  expect(alarmsOnPhone()).toEqual([NEW_ALARM]);
  expect(settingsInCloud().routines).toHaveLength(1);
});

const kitchenLamp = () => home.device('Kitchen lamp');
const alarmsOnKitchenLamp = () => kitchenLamp().slots.map(({ id }) => id);

async function putOnKitchenLamp(id: number): Promise<void> {
  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF;
  await cloud.devices
    .get(kitchenLamp().deviceId)!
    .command({ type: 'routine', action: 'put', id: String(id), commands });
}
