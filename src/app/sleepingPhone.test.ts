/*
 * Runs two phones against one simulated cloud and checks that a phone which returns after an
 * absence doesn't overwrite what the other changed meanwhile. Each scenario pairs a first change
 * by the phone that is then shut down with a later change to the same record by the other. The
 * scenarios of a run share one home, so each needs a record of its own. Phone states and the
 * cloud's settings are all reduced to one short text per scenario, which lets the same expectation
 * apply to each of them.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { lampTask, wakeup } from '#/control/testing/schedules';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import {
  cloud,
  eventually,
  type Phone,
  startAndLogIn,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';

/** A tenth of the app's own value, to keep the test short. */
const settling = 1500;
const times = { settling, uploadRest: 100 };

/**
 * Looks the account up at each call, so a check that is repeated reads the settings as they are at
 * that moment.
 */
const saved = () =>
  cloud.data.value.accounts.find(({ email }) => email === cloud.demoAccount.email)!.settings;
const lamp = () => cloud.household.devices[0]!;
const routine = (id: number, name: string, hour: number): Routine =>
  wakeup([lamp().localDeviceId], { id, name, hour });
const timer = (id: number): Timer => ({
  id,
  name: 'Tea',
  duration: 60_000,
  tasks: [lampTask([lamp().localDeviceId])],
});

/** Two changes of the same record: one before the phone sleeps, and one while it sleeps. */
interface Scenario {
  find: (home: Record<'devices' | 'routines' | 'timers', object>) => object | undefined;
  /** The change that the phone's user makes before the phone sleeps. */
  first: (phone: Phone) => unknown;
  /** The change that somebody else makes while the phone sleeps. */
  later: (phone: Phone) => unknown;
  /** The right result afterwards. */
  result: string;
  /**
   * Whether the later change restores the original record. A phone can only notice that if it knows that the cloud has
   * taken the first change.
   */
  isAsBefore?: boolean;
}

/**
 * The routine starts at hour 6, which the test puts in the cloud. With the hours [23, 21], the
 * first change sets 23, the later one 21, and the expected text is "Wakeup 21".
 */
const routineScenario = (id: number, hours: [first: number, later: number]): Scenario => ({
  find: ({ routines }) => Object.values(routines).find((record) => record.id === id),
  first: ({ store, routineActions }) =>
    store.dispatch(routineActions.updateRoutine(routine(id, 'Wakeup', hours[0]))),
  later: ({ store, routineActions }) =>
    store.dispatch(routineActions.updateRoutine(routine(id, 'Wakeup', hours[1]))),
  result: `Wakeup ${hours[1]}`,
});

const scenarios: Record<string, Scenario> = {
  // If two changes had the same timestamp, the same hour would always win, whichever came last. So both orders are
  // tested.
  'a routine was set to 23 and then to 21': routineScenario(210, [23, 21]),
  'a routine was set to 21 and then to 23': routineScenario(211, [21, 23]),
  'a routine was set to 23 and then back': { ...routineScenario(212, [23, 6]), isAsBefore: true },
  'a routine was removed, and a new one got its number': {
    ...routineScenario(213, [0, 0]),
    // Only `find` remains from the spread. The hours [0, 0] have no effect, because both changes
    // and the result are replaced.
    first: ({ store, routineActions }) => store.dispatch(routineActions.deleteRoutine(213)),
    later: ({ store, routineActions }) => store.dispatch(routineActions.addRoutine(routine(213, 'New', 9))),
    result: 'New 9',
  },
  'a routine was made and removed': {
    ...routineScenario(214, [0, 0]),
    // Number 214 isn't among the routines that the test stores at the start, so "gone" is also the
    // original state.
    first: ({ store, routineActions }) => store.dispatch(routineActions.addRoutine(routine(214, 'New', 9))),
    later: ({ store, routineActions }) => store.dispatch(routineActions.deleteRoutine(214)),
    result: 'gone',
    isAsBefore: true,
  },
  'a timer was made and removed': {
    find: ({ timers }) => Object.values(timers).find(({ id }) => id === 10),
    first: ({ store, timerActions }) => store.dispatch(timerActions.addTimer(timer(10))),
    later: ({ store, timerActions }) => store.dispatch(timerActions.deleteTimer(10)),
    result: 'gone',
    isAsBefore: true,
  },
  'a lamp was removed and set up again': {
    // Compares `localDeviceId`, which the lamp keeps when it is set up again, while its `aesKey`
    // becomes "new".
    find: ({ devices }) =>
      Object.values(devices).find(({ localDeviceId }) => localDeviceId === lamp().localDeviceId),
    first: ({ store, deviceActions }) => store.dispatch(deviceActions.removeDevice(lamp())),
    later: ({ store, deviceActions }) =>
      store.dispatch(deviceActions.updateDevice({ ...lamp(), aesKey: 'new' })),
    result: 'Kitchen lamp, new key',
  },
};

/**
 * Compares the hour with `undefined`, so that hour 0 would still be shown. A timer has no hour and
 * yields just "Tea".
 */
function describe(record: object | undefined): string {
  if (!record) return 'gone';
  const { name, hour, aesKey } = record as { name: string; hour?: number; aesKey?: string };
  return `${name}${hour === undefined ? '' : ` ${hour}`}${aesKey === 'new' ? ', new key' : ''}`;
}

it.each([
  ['knows that the cloud has taken its changes', true],
  ['was closed before the cloud had responded', false],
])('a phone that %s undoes no changes that were made while it slept', async (_, hasResponse) => {
  // Without a response, the three scenarios that end as they began are left out, and four remain.
  const tested = Object.entries(scenarios).filter(([, { isAsBefore }]) => hasResponse || !isAsBefore);
  const expected = Object.fromEntries(tested.map(([what, { result }]) => [what, result]));
  const look = (home: Parameters<Scenario['find']>[0]) =>
    Object.fromEntries(tested.map(([what, { find }]) => [what, describe(find(home))]));

  saved().routines = [210, 211, 212, 213].map((id) => routine(id, 'Wakeup', 6));
  const [one, other] = [await startAndLogIn(undefined, times), await startAndLogIn(undefined, times)];
  for (const phone of [one, other]) await untilCurrent(phone);

  // The save still takes effect, as the wait for the other phone below requires, but the first
  // phone gets no response to it.
  if (!hasResponse) cloud.faults.add({ what: 'POST /settings', silent: true });
  for (const [, { first }] of tested) first(one);
  const done = look(one.store.getState());
  // The other phone must know the first changes before it makes the later ones. Otherwise it would
  // have no routine 214 to delete, for example.
  await eventually(() => expect(look(other.store.getState())).toEqual(done));
  if (hasResponse) await eventually(() => expect(one.hasUnsavedChanges()).toBe(false));
  await one.shutDown();
  cloud.faults.clear();

  // Waits 3 seconds of real time, twice `settling`, so that the later changes don't follow closely
  // on the first.
  await sleep(2 * settling);
  for (const [, { later }] of tested) later(other);
  await eventually(() => expect(look(saved())).toEqual(expected));
  await sleep(2 * settling);

  const again = await one.reopen();
  await untilCurrent(again);
  await untilSettled([other, again]);
  // Checked once, without retries: after both phones have settled, an old value such as hour 23
  // instead of 21 must not have come back.
  expect(look(saved())).toEqual(expected);
  for (const { store } of [other, again]) expect(look(store.getState())).toEqual(expected);
});
