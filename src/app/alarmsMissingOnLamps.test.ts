import { expect, it } from 'vitest';
import {
  home,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';
import {
  createSofaLampAlarm,
  getAlarmHourOnSofaLamp,
  setSofaLampAlarm,
  storeAlarmOnLamp,
} from './testing/sofaLampAlarm';

// A phone that can't reach a lamp lists the alarms that are missing there. Phones share this list, so that a phone at home
// can store the alarms on the lamp.

const ALARM = 201; // the number of the sofa lamp's alarm

const missingAlarmsOn = (phone: Phone) => phone.device('Sofa lamp').routinesRequireUpdate ?? [];

it('a lamp at home gets a change of its alarm that was made on an offline phone', async () => {
  const [offlinePhone, phoneAtHome] = await startTwoPhones(shortTimeouts);
  setSofaLampAlarm(offlinePhone, { hour: 7 });
  await untilSynced(offlinePhone, phoneAtHome);
  await offlinePhone.goOffline();

  phoneAtHome.connectDevices();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(7);
  await expect.poll(() => missingAlarmsOn(phoneAtHome)).toEqual([]);
  await untilSynced(phoneAtHome);
  expect(missingAlarmsOn(offlinePhone)).toEqual([ALARM]); // The phone doesn't know yet that the lamp has the alarm.

  setSofaLampAlarm(offlinePhone, { hour: 8 });
  offlinePhone.goOnline();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(8);
});

// Otherwise, the other phones would try to store the alarm, too.
it('other phones do not list an alarm as missing while a slow lamp is storing it', async () => {
  const alarm = createSofaLampAlarm();
  settingsInCloud().routines.push(alarm);
  const [phoneAtHome, awayPhone] = await startTwoPhones(shortTimeouts);
  phoneAtHome.connectionTimeouts.slowRoutine = 60_000; // how long it waits before it tells other phones
  await connectToSlowSofaLamp(phoneAtHome);
  const missingOnAwayPhone: number[] = [];
  awayPhone.store.subscribe(() => missingOnAwayPhone.push(...missingAlarmsOn(awayPhone)));

  storeAlarmOnLamp(phoneAtHome, alarm);
  await expect.poll(() => missingAlarmsOn(phoneAtHome)).toEqual([ALARM]);
  await expect.poll(() => missingAlarmsOn(phoneAtHome)).toEqual([]);
  await untilSynced(phoneAtHome, awayPhone);

  expect(missingOnAwayPhone).toEqual([]);
});

/** Connects a phone to the sofa lamp, which then takes half a second to store an alarm. */
async function connectToSlowSofaLamp(phone: Phone): Promise<void> {
  phone.connectDevices();
  const { deviceId, faults, atHome } = home.device('Sofa lamp');
  await expect.poll(() => phone.connectionOf(deviceId)?.status).toBe('connected');
  for (const route of [faults, atHome.faults]) route.add({ what: 'routine', delay: 500 });
}
