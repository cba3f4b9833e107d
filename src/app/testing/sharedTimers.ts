import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import type { Timer } from '#/devices/schedules/timersSlice';
import { findNamed } from './findNamed';
import { createTimer } from './newRecords';
import {
  cloud,
  home,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  untilSynced,
} from './phonesOfOneCloud';

/*
 * Timers run on lamps, which store them in numbered slots. Phones share the time at which each timer ends
 * (`runningUntil`). When that time has come, a phone that shows the timer calls `endTimer`, which sets the time to 0.
 */

const MINUTE = 60_000;

/** The timers of these tests. Each runs for a minute by default, on a lamp of its own. */
const TIMERS = {
  Tea: { id: 1, lamp: 'Sofa lamp' },
  Eggs: { id: 2, lamp: 'Bedside lamp' },
};
type TimerName = keyof typeof TIMERS;

const lampOf = (name: TimerName) => home.device(TIMERS[name].lamp);
const timerOn = (phone: Phone, name: TimerName): Timer => findNamed(phone.timers(), name);

/** Adds timers to the home in the cloud. Call this before phones start. */
export function addTimers(...names: TimerName[]): void {
  for (const name of names)
    settingsInCloud().timers.push(createTimer({ id: TIMERS[name].id, name, lamp: lampOf(name).deviceId }));
}

/** Adds a timer that has run on its lamp until a minute ago. No phone has recorded its end yet. */
export function addEndedTimer(name: TimerName): void {
  addTimers(name);
  const timer = findNamed(settingsInCloud().timers as Timer[], name);
  Object.assign(timer, { runningUntil: Date.now() - MINUTE, savedDevices: [lampOf(name).deviceId] });
}

/** Starts a phone that is connected to the cloud and the lamps. */
export async function startPhoneAtHome(): Promise<Phone> {
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  phone.connectDevices();
  return phone;
}

/** Closes the phone's app, and opens it again. */
export async function restartApp(phone: Phone): Promise<Phone> {
  await phone.closeApp();
  const restarted = await phone.reopenApp();
  restarted.connectDevices();
  return restarted;
}

/** Starts a timer on a phone, and waits until the lamp runs it. */
export async function startTimer(phone: Phone, name: TimerName, { minutes = 1 } = {}): Promise<void> {
  const start = () =>
    phone.startTimer({ ...timerOn(phone, name), duration: minutes * MINUTE }).then(
      () => 'started',
      () => 'lamp not found', // until the phone has connected to it
    );
  await expect.poll(start).toBe('started');
  expect(timersOnLamps()).toContain(name);
}

/** Starts all timers on a phone, for a minute each. */
export async function startTimers(phone: Phone): Promise<void> {
  for (const { name } of phone.timers()) await startTimer(phone, name as TimerName);
}

/** Returns the timers that lamps are running. Throws if a lamp runs another lamp's timer. */
export function timersOnLamps(): string[] {
  const lamps = home.devices.filter(({ record }) => record.productId.includes('.lighting.'));
  return lamps.flatMap((lamp) =>
    lamp.slots.map(({ id }) => {
      const name = (Object.keys(TIMERS) as TimerName[]).find((timer) => TIMERS[timer].id === id);
      if (!name || lampOf(name) !== lamp) throw new Error(`${lamp.record.name} runs the timer ${id}`);
      return name;
    }),
  );
}

/** Returns when a timer ends according to a phone, or 'ended'. */
export const endOfTimer = (phone: Phone, name: TimerName): number | 'ended' =>
  timerOn(phone, name).runningUntil || 'ended';

/**
 * Deletes a running timer from its lamp. Other phones do this if the timer isn't running according to the cloud. For a
 * few seconds after the start of a timer, its own phone would notice this anyway, so the deletion comes later.
 */
export async function otherPhoneDeletesTimerFromLamp(name: TimerName): Promise<void> {
  await sleep(2 * shortTimeouts.settling);
  const connection = cloud.devices.get(lampOf(name).deviceId)!;
  await connection.command({ type: 'routine', action: 'delete', id: String(TIMERS[name].id) });
}

/** Lets a minute pass, and then makes a phone record the end of each timer that it shows as running. */
export async function recordEndOfTimers(phone: Phone): Promise<void> {
  home.clock.advance(MINUTE);
  await recordEnds(phone);
  await untilSynced(phone);
}

const recordEnds = (phone: Phone) =>
  Promise.all(phone.timers().map(({ id, runningUntil }) => phone.endTimer(id, runningUntil!)));

/** Advances the clock of the cloud and the lamps by a minute, which is how long the timers run. */
export async function letTimersEnd(): Promise<void> {
  home.clock.advance(MINUTE);
  await expect.poll(timersOnLamps).toEqual([]);
}

/** Puts a phone to sleep, which cuts its live channel without the phone noticing. */
export const fallAsleep = (phone: Phone): void => phone.loseChannelUnnoticed();

/**
 * Wakes up a phone that still shows timers as running. It records their end before it opens a new live channel. Until
 * then, it doesn't know what has happened during its sleep.
 */
export async function wakeUp(phone: Phone): Promise<void> {
  await recordEnds(phone);
  await phone.noticeLostChannel();
}
