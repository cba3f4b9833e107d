import { expect, it } from 'vitest';
import { createWakeupRoutine as createAlarm } from '#/control/testing/schedules';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import { keepReturningCurrentHome } from './testing/cloudTroubles';
import {
  cloud,
  home,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';
import { createSofaLampAlarm, getAlarmHourOnSofaLamp, setSofaLampAlarm } from './testing/sofaLampAlarm';

// Phones share their alarms through the cloud, where alarms are called routines. Phones at home also store them on lamps.

it('the latest alarm returns to a lamp after a phone without internet has overwritten it', async () => {
  settingsInCloud().routines.push(createSofaLampAlarm());
  const [onlinePhone, phoneWithoutInternet] = await startTwoPhones(shortTimeouts);
  await phoneWithoutInternet.goOffline(); // it can still reach lamps at home
  // The phone dates its changes too early. It must still find out that it has overwritten the latest alarm.
  setClockAnHourSlow(phoneWithoutInternet);

  // The phone without internet changes the alarm first, but isn't at home yet.
  setSofaLampAlarm(phoneWithoutInternet, { hour: 7 });

  onlinePhone.connectDevices();
  setSofaLampAlarm(onlinePhone, { hour: 8 });
  await expect.poll(getAlarmHourOnSofaLamp).toBe(8);
  await untilSynced(onlinePhone);

  // Now it comes home. It doesn't know of the later alarm, and overwrites it.
  phoneWithoutInternet.connectDevices();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(7);

  // Once the phone is online again, it reads the later alarm from the cloud.
  await phoneWithoutInternet.closeApp();
  const onlineAgain = await phoneWithoutInternet.reopenApp();
  onlineAgain.connectDevices();
  await expect.poll(getAlarmHourOnSofaLamp).toBe(8);
});

// If an alarm isn't in the cloud's list, phones remove it from lamps. But this list may still lack the newest alarm.
it('a phone that lacks the newest alarm removes only the deleted one from a lamp', async () => {
  const NEWEST_ALARM = 201;
  const DELETED_ALARM = 230;
  const [phone, closedPhone] = await startTwoPhones(shortTimeouts);
  await closedPhone.closeApp();

  // The cloud stores the newest alarm, but keeps returning the home without it. So the closed phone won't receive it.
  keepReturningCurrentHome();
  const newestAlarm = createAlarm([kitchenLamp().deviceId], { id: NEWEST_ALARM });
  phone.store.dispatch(phone.routineActions.addRoutine(newestAlarm));
  await expect.poll(() => settingsInCloud().routines).toHaveLength(1);
  await putOnKitchenLamp(NEWEST_ALARM);
  await putOnKitchenLamp(DELETED_ALARM);
  expect(alarmsOnKitchenLamp()).toEqual([NEWEST_ALARM, DELETED_ALARM]);

  const outdatedPhone = await closedPhone.reopenApp();
  await outdatedPhone.untilRead();
  expect(alarmsOn(outdatedPhone)).toEqual([]); // lacks the newest alarm
  cloud.faults.clear(); // from now on, the cloud returns the current home
  outdatedPhone.connectDevices();

  // The phone checks the lamps some ten seconds after its start.
  await expect.poll(alarmsOnKitchenLamp, { timeout: 60_000 }).toEqual([NEWEST_ALARM]);

  // Syncing doesn't remove the newest alarm either, from the lamp, the cloud or a phone.
  await untilSynced(phone, outdatedPhone);
  expect(alarmsOnKitchenLamp()).toEqual([NEWEST_ALARM]);
  expect(settingsInCloud().routines).toHaveLength(1);
  expect(alarmsOn(phone)).toEqual([NEWEST_ALARM]);
  expect(alarmsOn(outdatedPhone)).toEqual([NEWEST_ALARM]);
});

/** Sets back the time with which the phone dates its changes, until it is online again. */
const setClockAnHourSlow = (phone: Phone) => phone.setCloudTimeBack(3_600_000);

const kitchenLamp = () => home.device('Kitchen lamp');

async function putOnKitchenLamp(id: number): Promise<void> {
  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF;
  await cloud.devices
    .get(kitchenLamp().deviceId)!
    .command({ type: 'routine', action: 'put', id: String(id), commands });
}

const alarmsOnKitchenLamp = () => kitchenLamp().slots.map(({ id }) => id);
const alarmsOn = ({ store }: Phone) => Object.keys(store.getState().routines).map(Number);
