import { expect, it } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import {
  cloud,
  home,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSettled,
} from './testing/phonesOfOneCloud';

/* Alarms are stored on the lamps. Each phone that reaches a lamp delivers what the lamp lacks. */

const sofaLamp = () => home.device('Sofa lamp');

it('delivers the second change of an alarm, although another phone has delivered the first one unnoticed', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  moveAlarm(phone, { hour: 7 }); // not delivered yet: this phone has no connection to the lamp
  await untilSettled([phone, otherPhone]);
  const noticeLoss = phone.loseChannel();
  otherPhone.connectDevices();
  await untilLampHas({ hour: 7 });
  await untilSettled([otherPhone]);

  moveAlarm(phone, { hour: 8 });
  await untilSettled([phone]);
  noticeLoss();

  await untilLampHas({ hour: 8 });
});

it('corrects a lamp that got an outdated alarm from an offline phone, even after a restart of the app', async () => {
  settingsInCloud().routines.push(wakeup([sofaLamp().deviceId]));
  const [otherPhone, offlinePhone] = await startTwoPhones(shortTimeouts);
  offlinePhone.goOffline();
  // Sets back the cloud time of the phone that was started last by an hour, until the phone reaches the cloud again.
  (await import('#/core/cloudTime')).restoreHomeClock({ ahead: 3_600_000, heardAt: Date.now() });
  moveAlarm(offlinePhone, { hour: 7 });
  otherPhone.connectDevices();
  moveAlarm(otherPhone, { hour: 8 });
  await untilLampHas({ hour: 8 });
  await untilSettled([otherPhone]);
  offlinePhone.connectDevices();
  await untilLampHas({ hour: 7 });

  await offlinePhone.shutDown();
  const reopenedPhone = await offlinePhone.reopen();
  reopenedPhone.connectDevices();

  await untilLampHas({ hour: 8 });
});

it('does not store an alarm again that a slow lamp is getting from another phone', async () => {
  const { deviceId, faults, atHome } = sofaLamp();
  const alarm = wakeup([deviceId]);
  // Adds the alarm to the cloud directly. If a phone uploaded it, the other phones would also learn which lamps still
  // lack it.
  settingsInCloud().routines.push(alarm);
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.connectionTimeouts.slowRoutine = 60_000; // on a busy machine, the lamp takes longer than usual
  phone.connectDevices();
  await expect.poll(() => phone.connectionOf(deviceId)?.status).toBe('connected');
  for (const route of [faults, atHome.faults]) route.add({ what: 'routine', delay: 500 });
  const missingAlarms = (each: Phone) => each.device('Sofa lamp').routinesRequireUpdate ?? [];
  const seenOnOtherPhone: number[] = [];
  otherPhone.store.subscribe(() => seenOnOtherPhone.push(...missingAlarms(otherPhone)));

  phone.routineCommands.addRoutineToAllDevices(alarm, []);
  await expect.poll(() => missingAlarms(phone)).toEqual([alarm.id]);
  await expect.poll(() => missingAlarms(phone)).toEqual([]);
  await untilSettled([phone, otherPhone]);

  expect(seenOnOtherPhone).toEqual([]);
});

it('does not remove an alarm from its lamp if the phone read the cloud just before the alarm was saved', async () => {
  // Responses are out of date by a third of `settling`, which has to be longer than an app takes to open.
  const settling = 6000;
  const [phone, otherPhone] = await startTwoPhones({ ...shortTimeouts, settling });
  await otherPhone.shutDown();
  const lamp = home.device('Kitchen lamp');
  const alarm = wakeup([lamp.deviceId], { id: 201 });
  const unknownAlarm = wakeup([lamp.deviceId], { id: 230 });
  for (const { id } of [alarm, unknownAlarm]) await storeOnLamp(id);

  cloud.faults.add({ what: 'GET /settings', behind: settling / 3 });
  phone.store.dispatch(phone.routineActions.addRoutine(alarm));
  await expect.poll(() => settingsInCloud().routines).toHaveLength(1);
  const reopenedPhone = await otherPhone.reopen();
  reopenedPhone.connectDevices();

  // Some time after its start, the app removes alarms from lamps that no account has.
  await expect.poll(() => lamp.slots, { timeout: 60_000 }).toHaveLength(1);
  await untilSettled([phone, reopenedPhone]);
  expect(lamp.slots).toMatchObject([{ id: alarm.id }]);
  expect(settingsInCloud().routines).toHaveLength(1);
  for (const { store } of [phone, reopenedPhone])
    expect(Object.keys(store.getState().routines)).toEqual([String(alarm.id)]);

  async function storeOnLamp(id: number) {
    const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF;
    await cloud.devices
      .get(lamp.deviceId)!
      .command({ type: 'routine', action: 'put', id: String(id), commands });
  }
});

/** Moves the alarm of the sofa lamp on a phone. The phone delivers it as soon as it reaches the lamp. */
function moveAlarm({ store, routineActions, routineCommands }: Phone, { hour }: { hour: number }): void {
  const alarm = wakeup([sofaLamp().deviceId], { hour });
  store.dispatch(routineActions.updateRoutine(alarm));
  routineCommands.addRoutineToAllDevices(alarm, []);
}

const untilLampHas = ({ hour }: { hour: number }) =>
  expect.poll(() => sofaLamp().slots[0]?.commands).toMatch(`C 30 ${hour} `);
