import { expect, it } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import type { Routine } from '#/devices/schedules/routinesSlice';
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

/* Phones share a list of alarms in the cloud. A phone that has connected to the lamps also stores the alarms there. */

/** The number of every alarm that `wakeup` creates. */
const ALARM = 201;

it('an alarm can be changed by a phone that wrongly believes that the lamp lacks it', async () => {
  const { awayPhone } = await startAwayPhoneThatMissedTheStoredAlarm();

  setAlarm(awayPhone, { hour: 8 });
  await untilSynced(awayPhone);
  await awayPhone.noticeLostChannel(); // so the phone at home learns of the change, and stores it on the lamp

  await expect.poll(hourOnLamp).toBe(8);
});

async function startAwayPhoneThatMissedTheStoredAlarm() {
  const [awayPhone, phoneAtHome] = await startTwoPhones(shortTimeouts);
  setAlarm(awayPhone, { hour: 7 });
  await untilSynced(awayPhone, phoneAtHome);

  awayPhone.loseChannelUnnoticed(); // so nobody can tell it that the lamp has the alarm
  phoneAtHome.connectDevices();
  await expect.poll(hourOnLamp).toBe(7);
  await untilSynced(phoneAtHome);
  expect(alarmsMissingOnLamp(awayPhone)).toEqual([ALARM]);
  return { awayPhone };
}

it('a phone that was offline restores the later change of another phone that it has overwritten', async () => {
  settingsInCloud().routines.push(wakeup([sofaLamp().deviceId])); // the alarm that both phones change
  const [onlinePhone, offlinePhone] = await startTwoPhones(shortTimeouts);
  await offlinePhone.goOffline();
  setClockAnHourSlow(offlinePhone); // so the times don't show that it was the last to change the lamp

  // The offline phone sets the alarm to 7, but can't reach the lamp yet. Later, the online phone sets it to 8.
  setAlarm(offlinePhone, { hour: 7 });
  onlinePhone.connectDevices();
  setAlarm(onlinePhone, { hour: 8 });
  await expect.poll(hourOnLamp).toBe(8);
  await untilSynced(onlinePhone);

  // The offline phone reaches the lamp, and overwrites the 8 that it doesn't know of.
  offlinePhone.connectDevices();
  await expect.poll(hourOnLamp).toBe(7);

  // Once it is online, it learns that 8 was the later change.
  await offlinePhone.closeApp();
  const onlineAgain = await offlinePhone.reopenApp();
  onlineAgain.connectDevices();
  await expect.poll(hourOnLamp).toBe(8);
});

// Otherwise, the other phones would try to store the alarm, too.
it('while a phone stores an alarm on a slow lamp, other phones are not told that the lamp lacks it', async () => {
  const alarm = wakeup([sofaLamp().deviceId]);
  const { phoneAtHome, awayPhone } = await startPhonesWithSlowLamp(alarm);
  const missingAccordingToAwayPhone: number[] = [];
  awayPhone.store.subscribe(() => missingAccordingToAwayPhone.push(...alarmsMissingOnLamp(awayPhone)));

  storeOnLamps(phoneAtHome, alarm);
  await expect.poll(() => alarmsMissingOnLamp(phoneAtHome)).toEqual([ALARM]); // while the lamp is busy
  await expect.poll(() => alarmsMissingOnLamp(phoneAtHome)).toEqual([]); // once it has the alarm
  await untilSynced(phoneAtHome, awayPhone);

  expect(missingAccordingToAwayPhone).toEqual([]);
});

/** Starts two phones that know the alarm. Only the lamp lacks it. */
async function startPhonesWithSlowLamp(alarm: Routine) {
  settingsInCloud().routines.push(alarm);
  const [phoneAtHome, awayPhone] = await startTwoPhones(shortTimeouts);
  phoneAtHome.connectionTimeouts.slowRoutine = 60_000; // how long it waits before it lets other phones help
  phoneAtHome.connectDevices();
  await expect.poll(() => phoneAtHome.connectionOf(sofaLamp().deviceId)?.status).toBe('connected');

  const { faults, atHome } = sofaLamp();
  for (const route of [faults, atHome.faults]) route.add({ what: 'routine', delay: 500 });
  return { phoneAtHome, awayPhone };
}

it('a phone removes an old alarm from a lamp, but not a new one that the cloud has not sent it yet', async () => {
  const OLD_ALARM = 230; // is no longer in the shared list
  const [phone, closedPhone] = await startTwoPhones(shortTimeouts);
  await closedPhone.closeApp();
  for (const id of [ALARM, OLD_ALARM]) await putOnKitchenLamp(id);
  await addToSharedList(phone, wakeup([kitchenLamp().deviceId]));
  const openedPhone = await openWithOutdatedList(closedPhone);

  openedPhone.connectDevices();

  // The phone checks the lamps some ten seconds after its start.
  await expect.poll(() => kitchenLamp().slots, { timeout: 60_000 }).toHaveLength(1);
  await untilSynced(phone, openedPhone);
  expect(kitchenLamp().slots).toMatchObject([{ id: ALARM }]);
  expect(settingsInCloud().routines).toHaveLength(1);
  expect(alarmsOn(phone)).toEqual([ALARM]);
  expect(alarmsOn(openedPhone)).toEqual([ALARM]);
});

async function putOnKitchenLamp(id: number): Promise<void> {
  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF;
  await cloud.devices
    .get(kitchenLamp().deviceId)!
    .command({ type: 'routine', action: 'put', id: String(id), commands });
}

/** Adds an alarm to the list in the cloud, which still returns the list without it. */
async function addToSharedList(phone: Phone, alarm: Routine): Promise<void> {
  keepReturningCurrentHome();
  phone.store.dispatch(phone.routineActions.addRoutine(alarm));
  await expect.poll(() => settingsInCloud().routines).toHaveLength(1);
}

/** Opens the app while the cloud returns the old list. From then on, the cloud returns the current one. */
async function openWithOutdatedList(closedPhone: Phone): Promise<Phone> {
  const openedPhone = await closedPhone.reopenApp();
  await openedPhone.untilRead();
  expect(alarmsOn(openedPhone)).toEqual([]);
  cloud.faults.clear();
  return openedPhone;
}

const sofaLamp = () => home.device('Sofa lamp');
const kitchenLamp = () => home.device('Kitchen lamp');

const alarmsOn = ({ store }: Phone) => Object.keys(store.getState().routines).map(Number);

/** Sets back the time with which the phone dates its changes, until it is online again. */
const setClockAnHourSlow = (phone: Phone) => phone.setCloudTimeBack(3_600_000);

/** Sets the alarm of the sofa lamp to half past this hour. The phone stores it on the lamp as soon as it reaches it. */
function setAlarm(phone: Phone, { hour }: { hour: number }): void {
  const alarm = wakeup([sofaLamp().deviceId], { hour });
  phone.store.dispatch(phone.routineActions.updateRoutine(alarm));
  storeOnLamps(phone, alarm);
}

const storeOnLamps = ({ routineCommands }: Phone, alarm: Routine) =>
  routineCommands.addRoutineToAllDevices(alarm, []);

/** The hour of the alarm that the sofa lamp has stored, as in "C 30 7 …" for 7:30. */
const hourOnLamp = () => Number(/^C 30 (\d+) /.exec(sofaLamp().slots[0]?.commands ?? '')?.[1]);

/** The alarms that the sofa lamp still lacks, as far as the phone knows. */
const alarmsMissingOnLamp = (phone: Phone) => phone.device('Sofa lamp').routinesRequireUpdate ?? [];
