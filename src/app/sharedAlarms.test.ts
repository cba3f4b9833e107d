import { beforeEach, expect, it } from 'vitest';
import { createWakeupRoutine, wakeupRoutineCommands } from '#/control/testing/schedules';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { wifiActions } from '#/devices/wifiSlice';
import {
  cloud,
  home,
  type Phone,
  shortTimeouts,
  startHome,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesAtHome';

/*
 * Phones share their alarms through the cloud. At home, they also store them on lamps, even without internet. A phone that
 * can't reach a lamp lists the alarms that are missing there (`routinesRequireUpdate`). Phones share this list, so that a
 * phone at home can store the alarms on the lamp.
 */
beforeEach(startHome);

const ALARM = 201; // the number of the alarm on the lamp

it('a lamp gets the latest alarm back after a phone without internet has overwritten it', async () => {
  cloud.storedAccount.settings.routines.push(createAlarm());
  const [phone, phoneWithoutInternet] = await startTwoPhones(shortTimeouts);
  await phoneWithoutInternet.goOffline();
  phoneWithoutInternet.restoreHomeClock({ ahead: 3_600_000, heardAt: Date.now() }); // It now dates its changes an hour too early.

  setAlarm(phoneWithoutInternet, { hour: 7 }); // can't reach the lamp yet
  phone.connectDevices();
  setAlarm(phone, { hour: 8 });
  await expect.poll(getAlarmOnLamp).toBe(wakeupRoutineCommands({ hour: 8 }));
  await untilSynced(phone);

  phoneWithoutInternet.connectDevices();
  await expect.poll(getAlarmOnLamp).toBe(wakeupRoutineCommands({ hour: 7 }));

  await phoneWithoutInternet.closeApp();
  phoneWithoutInternet.goOnline();
  await phoneWithoutInternet.reopenApp();
  phoneWithoutInternet.connectDevices();
  await expect.poll(getAlarmOnLamp).toBe(wakeupRoutineCommands({ hour: 8 }));
});

it('a lamp at home gets a change of its alarm that was made on an offline phone', async () => {
  const [offlinePhone, phoneAtHome] = await startTwoPhones(shortTimeouts);
  setAlarm(offlinePhone, { hour: 7 });
  await untilSynced(offlinePhone, phoneAtHome);
  await offlinePhone.goOffline();

  phoneAtHome.connectDevices();
  await expect.poll(getAlarmOnLamp).toBe(wakeupRoutineCommands({ hour: 7 }));
  await expect.poll(() => getMissingAlarms(phoneAtHome)).toEqual([]);
  await untilSynced(phoneAtHome);
  expect(getMissingAlarms(offlinePhone)).toEqual([ALARM]); // The phone doesn't know yet that the lamp has the alarm.

  setAlarm(offlinePhone, { hour: 8 });
  offlinePhone.goOnline();
  await expect.poll(getAlarmOnLamp).toBe(wakeupRoutineCommands({ hour: 8 }));
});

// Otherwise, the other phones would try to store the alarm, too.
it('other phones do not list an alarm as missing while a slow lamp is storing it', async () => {
  const alarm = createAlarm();
  cloud.storedAccount.settings.routines.push(alarm);
  const [phoneAtHome, awayPhone] = await startTwoPhones(shortTimeouts);
  phoneAtHome.connectionTimeouts.slowRoutine = 60_000; // how long it waits before it tells other phones
  phoneAtHome.connectDevices();
  const { deviceId, faults, atHome } = home.device('Sofa lamp');
  await expect.poll(() => phoneAtHome.connectionOf(deviceId)?.status).toBe('connected');
  for (const route of [faults, atHome.faults]) route.add({ what: 'routine', delay: 500 });
  const missingOnAwayPhone: number[] = [];
  awayPhone.store.subscribe(() => missingOnAwayPhone.push(...getMissingAlarms(awayPhone)));

  phoneAtHome.routineCommands.addRoutineToAllDevices(alarm, []);
  await expect.poll(() => getMissingAlarms(phoneAtHome)).toEqual([ALARM]);
  await expect.poll(() => getMissingAlarms(phoneAtHome)).toEqual([]);
  await untilSynced(phoneAtHome, awayPhone);

  expect(missingOnAwayPhone).toEqual([]);
});

// Storing an alarm again could interrupt a scene, so the other phones have to know that the lamp has it.
it('after the clocks have changed, a lamp gets its alarm again, but from one phone only', async () => {
  const lamp = home.device('Kitchen lamp');
  const lampInCloud = cloud.storedAccount.settings.devices.find(
    (device) => device.localDeviceId === lamp.deviceId,
  )!;
  Object.assign(lampInCloud, { clockLag: 999 }); // is never right, as if the clocks had changed since
  cloud.storedAccount.settings.routines.push(createWakeupRoutine([lamp.deviceId], { id: ALARM }));
  const countAlarms = () =>
    lamp.journal.list('routine').filter(({ body }) => (body as { action: string }).action === 'put').length;

  // If a lamp answers too late, as on a busy machine, a phone closes the link and sends the alarm again.
  const patientTimes = { ...shortTimeouts, pong: 60_000, command: 60_000 };

  for (const phone of [await startPhone(patientTimes), await startPhone(patientTimes)]) {
    await phone.untilRead();
    phone.connectDevices();
    await expect.poll(() => phone.connectionOf(lamp.deviceId)?.status).toBe('connected');
    await expect.poll(countAlarms).toBe(1);
    // While a lamp is storing an alarm, other phones may store it there, too.
    await expect.poll(() => phone.device(lamp.name).routinesRequireUpdate).toEqual([]);
    await untilSynced(phone);
  }

  expect(countAlarms()).toBe(1);
});

// Phones remove alarms from a lamp if the cloud doesn't have them. Before that, they have to read the cloud again.
it('a phone removes a deleted alarm from a lamp, but keeps one that it does not know yet', async () => {
  const DELETED_ALARM = 230;
  const lamp = home.device('Kitchen lamp'); // of the first generation, unlike the sofa lamp
  const getAlarmsOnLamp = () => lamp.slots.map(({ id }) => id);
  const connection = cloud.devices.get(lamp.deviceId)!;
  for (const id of [ALARM, DELETED_ALARM])
    await connection.command({
      type: 'routine',
      action: 'put',
      id: String(id),
      commands: wakeupRoutineCommands(),
    });
  expect(getAlarmsOnLamp()).toEqual([ALARM, DELETED_ALARM]);
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  const getAlarmsOnPhone = () => Object.keys(phone.getState().routines).map(Number);

  // The phone isn't notified of the new alarm.
  cloud.storedAccount.settings.routines.push(createWakeupRoutine([lamp.deviceId], { id: ALARM }));
  expect(getAlarmsOnPhone()).toEqual([]);
  // With mobile data, the phone checks the lamps soon after its start, without searching for devices at home before.
  phone.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  phone.connectDevices();

  await expect.poll(getAlarmsOnLamp).toEqual([ALARM]);
  await untilSynced(phone);
  expect(getAlarmsOnLamp()).toEqual([ALARM]);
  expect(getAlarmsOnPhone()).toEqual([ALARM]);
  expect(cloud.storedAccount.settings.routines).toHaveLength(1);
});

/** Creates an alarm that switches on the sofa lamp at 6:30, or at half past another hour. */
const createAlarm = ({ hour = 6 } = {}) =>
  createWakeupRoutine([home.device('Sofa lamp').deviceId], { id: ALARM, hour });

/** Changes the alarm as the app's editor does, which also stores it on the lamp as soon as the phone reaches the lamp. */
function setAlarm({ dispatch, routineCommands }: Phone, { hour }: { hour: number }): void {
  const alarm = createAlarm({ hour });
  dispatch(routineActions.updateRoutine(alarm));
  routineCommands.addRoutineToAllDevices(alarm, []);
}

const getAlarmOnLamp = () => home.device('Sofa lamp').slots[0]?.commands;

const getMissingAlarms = (phone: Phone) => phone.device('Sofa lamp').routinesRequireUpdate ?? [];
