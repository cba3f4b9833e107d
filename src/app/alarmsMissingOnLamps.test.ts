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

// A phone that can't reach a lamp lists its new alarms as missing there. Phones share this list, so that another phone can
// store the alarms on the lamp.

const ALARM = 201; // the number of the sofa lamp's alarm

// The away phone isn't notified that the lamp has got the alarm for 7:00, and then changes the alarm to 8:00. The other
// phone's report about 7:00 must not hide that the lamp still lacks 8:00.
it('a phone can change an alarm that it wrongly lists as missing on the lamp', async () => {
  const [awayPhone, phoneAtHome] = await startTwoPhones(shortTimeouts);
  setSofaLampAlarm(awayPhone, { hour: 7 });
  await untilSynced(awayPhone, phoneAtHome);

  awayPhone.loseChannelUnnoticed();
  phoneAtHome.connectDevices();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(7);
  await untilSynced(phoneAtHome);
  expect(alarmsListedAsMissing(awayPhone)).toEqual([ALARM]);

  setSofaLampAlarm(awayPhone, { hour: 8 });
  await untilSynced(awayPhone);
  await awayPhone.noticeLostChannel(); // it reconnects, and notifies the phone at home, which updates the lamp

  await expect.poll(getAlarmHourOnSofaLamp).toBe(8);
});

// If other phones were told that the alarm is missing, they would try to store it, too.
it('a phone does not tell other phones that an alarm is missing while a slow lamp is storing it', async () => {
  const alarm = createSofaLampAlarm();
  settingsInCloud().routines.push(alarm);
  const [phoneAtHome, awayPhone] = await startTwoPhones(shortTimeouts);
  phoneAtHome.connectionTimeouts.slowRoutine = 60_000; // how long it waits before it tells other phones
  await connectToSofaLamp(phoneAtHome, { millisecondsToStoreAlarm: 500 });
  const listedByAwayPhone: number[] = [];
  awayPhone.store.subscribe(() => listedByAwayPhone.push(...alarmsListedAsMissing(awayPhone)));

  storeAlarmOnLamp(phoneAtHome, alarm);
  await expect.poll(() => alarmsListedAsMissing(phoneAtHome)).toEqual([ALARM]); // while the lamp is storing it
  await expect.poll(() => alarmsListedAsMissing(phoneAtHome)).toEqual([]); // once the lamp has stored it
  await untilSynced(phoneAtHome, awayPhone);

  expect(listedByAwayPhone).toEqual([]);
});

/** The alarms that the sofa lamp still lacks, as far as the phone knows. */
const alarmsListedAsMissing = (phone: Phone) => phone.device('Sofa lamp').routinesRequireUpdate ?? [];

async function connectToSofaLamp(phone: Phone, lamp: { millisecondsToStoreAlarm: number }): Promise<void> {
  phone.connectDevices();
  const { deviceId, faults, atHome } = home.device('Sofa lamp');
  await expect.poll(() => phone.connectionOf(deviceId)?.status).toBe('connected');
  for (const route of [faults, atHome.faults])
    route.add({ what: 'routine', delay: lamp.millisecondsToStoreAlarm });
}
