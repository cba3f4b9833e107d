import { expect, it } from 'vitest';
import {
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';
import { createSofaLampAlarm, getAlarmHourOnSofaLamp, setSofaLampAlarm } from './testing/sofaLampAlarm';

// Phones share their alarms through the cloud. At home, they also store them on lamps, even without internet.
it('a lamp gets the latest alarm back after a phone without internet has overwritten it', async () => {
  settingsInCloud().routines.push(createSofaLampAlarm());
  const [phone, phoneWithoutInternet] = await startTwoPhones(shortTimeouts);
  await phoneWithoutInternet.goOffline();
  setClockAnHourSlow(phoneWithoutInternet); // so that it dates its changes too early

  setSofaLampAlarm(phoneWithoutInternet, { hour: 7 }); // can't reach the lamp yet
  phone.connectDevices();
  setSofaLampAlarm(phone, { hour: 8 });
  await expect.poll(getAlarmHourOnSofaLamp).toBe(8);
  await untilSynced(phone);

  phoneWithoutInternet.connectDevices();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(7);

  await phoneWithoutInternet.closeApp();
  const phoneWithInternet = await phoneWithoutInternet.reopenApp();
  phoneWithInternet.connectDevices();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(8);
});

/** Sets back the time with which the phone dates its changes, until it is online again. */
const setClockAnHourSlow = (phone: Phone) => phone.setCloudTimeBack(3_600_000);
