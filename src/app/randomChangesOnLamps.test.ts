import { beforeEach, expect, it, onTestFailed, vi } from 'vitest';
import { lampTask, wakeupRoutineCommands } from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  cloud,
  home,
  type Phone,
  shortTimeouts,
  startHome,
  startPhoneWithDevices,
  untilSynced,
} from './testing/phonesAtHome';
import { createChoices } from './testing/randomChanges';
import { homeInCloud, homeOnPhone } from './testing/wholeHome';

/*
 * Three phones change the same routines and timers at random, and store them on lamps. How phones merge their changes is
 * tested in simulated time, in `randomChanges.test.ts`.
 *
 * The same SEED gives the same changes, but their timing differs in each run.
 */
const SEED = process.env.SEED ?? '1';
const HOUR = 3_600_000;

beforeEach(startHome);
vi.stubEnv('TZ', 'UTC'); // Otherwise, the clocks of some lamps would differ from those of the phones.

it('lamps have the home’s routines and timers in the end, although phones were offline or closed', async () => {
  const { chance, number, pick } = createChoices(SEED);
  const lamps = ['Kitchen lamp', 'Dining lamp', 'Sofa lamp'].map(home.device); // one of each generation
  const forAnyLamp = () => ({ tasks: [lampTask([pick(lamps).deviceId])] });
  const changes: Record<string, (phone: Phone) => unknown> = {
    'changes an hour': (phone) => phone.changeRoutine(pick(phone.routines()), { hour: number(23) }),
    'chooses a lamp': (phone) => phone.changeRoutine(pick(phone.routines()), forAnyLamp()),
    'switches a routine': (phone) => phone.changeRoutine(pick(phone.routines()), { isEnabled: chance(0.7) }),
    'replaces a routine'(phone) {
      const name = pick(phone.routines());
      phone.removeRoutine(name);
      phone.addRoutine(`${name}!`, forAnyLamp());
    },
    'starts a timer': (phone) => phone.startTimer(pick(phone.timers()), HOUR),
    'stops a timer': (phone) => phone.stopTimer(pick(phone.timers())),
  };
  const log: string[] = [];
  onTestFailed(() => console.log(log.join('\n')));

  const phones: Phone[] = [];
  while (phones.length < 3) phones.push(await startPhoneWithDevices(shortTimeouts));
  for (const name of ['Wakeup', 'Siesta', 'Dinner', 'Party', 'Bedtime'])
    phones[0]!.addRoutine(name, forAnyLamp());
  for (const name of ['Tea', 'Eggs', 'Pizza']) phones[0]!.addTimer(name, forAnyLamp());
  await untilSynced(...phones);

  for (let step = 1; step <= 20; step++) {
    const phone = pick(phones);
    if (!phone.isOpen) await phone.reopenApp();
    if (chance(0.2)) {
      void phone.goOffline();
      void sleep(5000).then(phone.goOnline);
    }
    if (chance(0.2)) phone.loseChannelUnnoticed();
    const [name, change] = pick(Object.entries(changes));
    log.push(`${new Date().toISOString()} ${phone.name} ${name}`);
    // The start or the end of a timer must not be interrupted. It fails if the lamp is out of reach, which the user sees.
    await Promise.resolve(change(phone)).catch(() => {});
    await sleep(pick([0, 100, 1000, 2000]));
    if (chance(0.3)) await phone.closeApp();
  }

  for (const phone of phones) {
    phone.goOnline();
    if (!phone.isOpen) await phone.reopenApp();
    phone.closeChannel();
    phone.openChannel(); // makes the phone read the home again
  }
  await untilSynced(...phones);
  await vi.waitFor(() => {
    for (const phone of phones)
      expect(homeOnPhone(phone.getState()), phone.name).toEqual(homeInCloud(cloud.storedAccount));
    for (const lamp of lamps) expectSchedulesOf(phones[0]!, lamp);
  });
});

/** Expects that a lamp has stored exactly the routines and running timers that the phone shows for it. */
function expectSchedulesOf(phone: Phone, { name, deviceId, slots }: SimulatedDevice): void {
  const { routines, timers } = phone.getState();
  const expected = [
    ...Object.values(timers)
      .filter(({ runningUntil, savedDevices }) => runningUntil && savedDevices?.includes(deviceId))
      .map(({ id }) => ({ id, commands: expect.stringMatching(/^R \d+;/) })),
    ...Object.values(routines)
      .filter(({ isEnabled, tasks }) => isEnabled && tasks[0]!.devices.includes(deviceId))
      .map(({ id, hour }) => ({ id, commands: wakeupRoutineCommands({ hour }) })),
  ];
  const stored = slots.map(({ id, commands }) => ({ id, commands }));
  expect(
    stored.toSorted((one, other) => one.id - other.id),
    name,
  ).toEqual(expected);
}
