import { beforeEach, expect, it } from 'vitest';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '#/control/testing/schedules';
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
import { HOUR } from './testing/virtualHome/virtualTime';

/*
 * Phones share their routines through the cloud. At home, they also store them on lamps, even without internet. A phone
 * that can't reach a lamp lists the routines that are missing there (`routinesRequireUpdate`). Phones share this list, so
 * that a phone at home can store the routines on the lamp.
 */
beforeEach(startHome);

const WAKEUP = 201; // the number of the routine on the lamp

/** Adds a routine that switches on the sofa lamp at half past this hour. */
const addWakeup = (phone: Phone, hour: number) =>
  phone.addRoutine('Wakeup', { id: WAKEUP, hour, tasks: [lampTask([home.device('Sofa lamp').deviceId])] });

const getRoutineOnLamp = () => home.device('Sofa lamp').slots[0]?.commands;

const getMissingRoutines = (phone: Phone) => phone.device('Sofa lamp').routinesRequireUpdate ?? [];

it('a lamp gets the latest routine back after a phone without internet has overwritten it', async () => {
  const [phone, phoneWithoutInternet] = await startTwoPhones(shortTimeouts);
  addWakeup(phone, 6);
  await untilSynced(phone, phoneWithoutInternet);
  await phoneWithoutInternet.goOffline();
  const { restoreHomeClock } = await phoneWithoutInternet.load(() => import('#/core/cloudTime'));
  restoreHomeClock({ ahead: HOUR, heardAt: Date.now() }); // The phone now dates its changes an hour too early.

  phoneWithoutInternet.changeRoutine('Wakeup', { hour: 7 }); // can't reach the lamp yet
  phone.connectDevices();
  phone.changeRoutine('Wakeup', { hour: 8 });
  await expect.poll(getRoutineOnLamp).toBe(wakeupRoutineCommands('08:30'));
  await untilSynced(phone);

  phoneWithoutInternet.connectDevices();
  await expect.poll(getRoutineOnLamp).toBe(wakeupRoutineCommands('07:30'));

  await phoneWithoutInternet.closeApp();
  phoneWithoutInternet.goOnline();
  await phoneWithoutInternet.reopenApp();
  await expect.poll(getRoutineOnLamp).toBe(wakeupRoutineCommands('08:30'));
});

it('a lamp at home gets a change of its routine that was made on an offline phone', async () => {
  const [offlinePhone, phoneAtHome] = await startTwoPhones(shortTimeouts);
  addWakeup(offlinePhone, 7);
  await untilSynced(offlinePhone, phoneAtHome);
  await offlinePhone.goOffline();

  phoneAtHome.connectDevices();
  await expect.poll(getRoutineOnLamp).toBe(wakeupRoutineCommands('07:30'));
  await expect.poll(() => getMissingRoutines(phoneAtHome)).toEqual([]);
  await untilSynced(phoneAtHome);
  expect(getMissingRoutines(offlinePhone)).toEqual([WAKEUP]); // The phone doesn't know yet that the lamp has it.

  offlinePhone.changeRoutine('Wakeup', { hour: 8 });
  offlinePhone.goOnline();
  await expect.poll(getRoutineOnLamp).toBe(wakeupRoutineCommands('08:30'));
});

// Otherwise, the other phones would try to store the routine, too.
it('other phones do not list a routine as missing while a slow lamp is storing it', async () => {
  const lamp = home.device('Sofa lamp');
  const routine = createWakeupRoutine([lamp.deviceId], { id: WAKEUP });
  cloud.storedAccount.settings.routines.push(routine);
  const [phoneAtHome, awayPhone] = await startTwoPhones(shortTimeouts);
  phoneAtHome.connectionTimeouts.slowRoutine = 60_000; // how long it waits before it tells other phones
  phoneAtHome.connectDevices();
  await phoneAtHome.untilRoute(lamp, 'local');
  for (const route of [lamp.faults, lamp.atHome.faults]) route.add({ what: 'routine', delay: 500 });
  const missingOnAwayPhone: number[] = [];
  awayPhone.store.subscribe(() => missingOnAwayPhone.push(...getMissingRoutines(awayPhone)));

  phoneAtHome.routineCommands.addRoutineToAllDevices(routine, []);
  await expect.poll(() => getMissingRoutines(phoneAtHome)).toEqual([WAKEUP]);
  await expect.poll(() => getMissingRoutines(phoneAtHome)).toEqual([]);
  await untilSynced(phoneAtHome, awayPhone);

  expect(missingOnAwayPhone).toEqual([]);
});

// Storing a routine again could interrupt a scene, so the other phones have to know that the lamp has it.
it('after the clocks have changed, a lamp gets its routine again, but from one phone only', async () => {
  const lamp = home.device('Kitchen lamp');
  const { devices, routines } = cloud.storedAccount.settings;
  const lampInCloud = devices.find((device) => device.localDeviceId === lamp.deviceId)!;
  Object.assign(lampInCloud, { clockLag: 999 }); // is never right, as if the clocks had changed since
  routines.push(createWakeupRoutine([lamp.deviceId], { id: WAKEUP }));
  const getPuts = () =>
    lamp.journal.list('routine').filter(({ body }) => (body as { action: string }).action === 'put');

  // If a lamp answers too late, as on a busy machine, a phone closes the link and sends the routine again.
  const patientTimes = { ...shortTimeouts, pong: 60_000, command: 60_000 };

  for (const phone of [await startPhone(patientTimes), await startPhone(patientTimes)]) {
    await phone.untilRead();
    phone.connectDevices();
    await phone.untilRoute(lamp, 'local');
    await expect.poll(getPuts).toHaveLength(1);
    // While a lamp is storing a routine, other phones may store it there, too.
    await expect.poll(() => phone.device(lamp.name).routinesRequireUpdate).toEqual([]);
    await untilSynced(phone);
  }

  expect(getPuts()).toHaveLength(1);
});

// `checkRoutines.test.ts` tests which routines stay on a lamp, for example while the cloud is down.
it('a phone removes a deleted routine from a lamp soon after the start of the app', async () => {
  const DELETED = 230;
  const lamp = home.device('Kitchen lamp'); // of the first generation, unlike the sofa lamp
  const getRoutinesOnLamp = () => lamp.slots.map(({ id }) => id);
  cloud.storedAccount.settings.routines.push(createWakeupRoutine([lamp.deviceId], { id: WAKEUP }));
  for (const id of [WAKEUP, DELETED])
    await lamp.receive({ type: 'routine', action: 'put', id, commands: wakeupRoutineCommands() }, 'cloud');
  const phone = await startPhone(shortTimeouts);

  // With mobile data, the phone checks the lamps without searching for devices at home before.
  phone.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  phone.connectDevices();

  await expect.poll(getRoutinesOnLamp).toEqual([WAKEUP]);
  await untilSynced(phone);
  expect(getRoutinesOnLamp()).toEqual([WAKEUP]);
  expect(phone.routines()).toEqual(['Wakeup']);
  expect(cloud.storedAccount.settings.routines).toHaveLength(1);
});
