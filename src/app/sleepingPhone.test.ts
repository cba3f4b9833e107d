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

/** The app's waiting is as much shorter. */
const settling = 1500;
const times = { settling, uploadRest: 100 };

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

/** One record of the home, which nobody else touches meanwhile. */
interface Story {
  find: (home: Record<'devices' | 'routines' | 'timers', object>) => object | undefined;
  /** What the user of the phone does before it sleeps. */
  first: (phone: Phone) => unknown;
  /** What somebody else does later on. */
  later: (phone: Phone) => unknown;
  /** What is right from then on. */
  end: string;
  /** All is as it was before the first change: only who knows that the cloud has taken that can tell. */
  isAsBefore?: boolean;
}

const routineStory = (id: number, hours: [first: number, later: number]): Story => ({
  find: ({ routines }) => Object.values(routines).find((record) => record.id === id),
  first: ({ store, routineActions }) =>
    store.dispatch(routineActions.updateRoutine(routine(id, 'Wakeup', hours[0]))),
  later: ({ store, routineActions }) =>
    store.dispatch(routineActions.updateRoutine(routine(id, 'Wakeup', hours[1]))),
  end: `Wakeup ${hours[1]}`,
});

const stories: Record<string, Story> = {
  // Of two hours that were set in the same moment the same one holds in whatever order.
  'a routine was set to 23 and then to 21': routineStory(210, [23, 21]),
  'a routine was set to 21 and then to 23': routineStory(211, [21, 23]),
  'a routine was set to 23 and then back': { ...routineStory(212, [23, 6]), isAsBefore: true },
  'a routine was removed, and a new one got its number': {
    ...routineStory(213, [0, 0]),
    first: ({ store, routineActions }) => store.dispatch(routineActions.deleteRoutine(213)),
    later: ({ store, routineActions }) => store.dispatch(routineActions.addRoutine(routine(213, 'New', 9))),
    end: 'New 9',
  },
  'a routine was made and removed': {
    ...routineStory(214, [0, 0]),
    first: ({ store, routineActions }) => store.dispatch(routineActions.addRoutine(routine(214, 'New', 9))),
    later: ({ store, routineActions }) => store.dispatch(routineActions.deleteRoutine(214)),
    end: 'gone',
    isAsBefore: true,
  },
  'a timer was made and removed': {
    find: ({ timers }) => Object.values(timers).find(({ id }) => id === 10),
    first: ({ store, timerActions }) => store.dispatch(timerActions.addTimer(timer(10))),
    later: ({ store, timerActions }) => store.dispatch(timerActions.deleteTimer(10)),
    end: 'gone',
    isAsBefore: true,
  },
  'a lamp was removed and set up again': {
    find: ({ devices }) =>
      Object.values(devices).find(({ localDeviceId }) => localDeviceId === lamp().localDeviceId),
    first: ({ store, deviceActions }) => store.dispatch(deviceActions.removeDevice(lamp())),
    later: ({ store, deviceActions }) =>
      store.dispatch(deviceActions.updateDevice({ ...lamp(), aesKey: 'new' })),
    end: 'Kitchen lamp, new key',
  },
};

function describe(record: object | undefined): string {
  if (!record) return 'gone';
  const { name, hour, aesKey } = record as { name: string; hour?: number; aesKey?: string };
  return `${name}${hour === undefined ? '' : ` ${hour}`}${aesKey === 'new' ? ', new key' : ''}`;
}

it.each([
  ['has heard that the cloud took its changes', true],
  ['was closed before the cloud had answered', false],
])('a phone that %s undoes nothing that was done while it slept', async (_, hasHeard) => {
  const told = Object.entries(stories).filter(([, { isAsBefore }]) => hasHeard || !isAsBefore);
  const endings = Object.fromEntries(told.map(([what, { end }]) => [what, end]));
  const look = (home: Parameters<Story['find']>[0]) =>
    Object.fromEntries(told.map(([what, { find }]) => [what, describe(find(home))]));

  saved().routines = [210, 211, 212, 213].map((id) => routine(id, 'Wakeup', 6));
  const [one, other] = [await startAndLogIn(undefined, times), await startAndLogIn(undefined, times)];
  for (const phone of [one, other]) await untilCurrent(phone);

  if (!hasHeard) cloud.faults.add({ what: 'POST /settings', silent: true });
  for (const [, { first }] of told) first(one);
  const done = look(one.store.getState());
  await eventually(() => expect(look(other.store.getState())).toEqual(done));
  if (hasHeard) await eventually(() => expect(one.hasUnsavedChanges()).toBe(false));
  await one.putAway();
  cloud.faults.clear();

  await sleep(2 * settling);
  for (const [, { later }] of told) later(other);
  await eventually(() => expect(look(saved())).toEqual(endings));
  await sleep(2 * settling);

  const again = await one.openAgain();
  await untilCurrent(again);
  await untilSettled([other, again]);
  expect(look(saved())).toEqual(endings);
  for (const { store } of [other, again]) expect(look(store.getState())).toEqual(endings);
});
