/*
 * Changes a home as the user of a phone would, with targets and new values drawn from the caller's
 * `Choices`. Those in `deeds` dispatch to the phone's store at once, and the ones for routines
 * then pass the change on to the devices. Those in `savedDeeds` go through the phone's
 * asynchronous save functions instead, and return the values to expect together with a promise.
 * Both read the store at the moment of the call, so what they can pick depends on the deeds before
 * them. Without a routine, timer, room, automation or effect to change, a deed does nothing.
 */
import type { StoreAccess } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import type { Automation, AutomationCondition } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { room, routine, timer } from './newRecords';
import type { TestApp } from './startTestApp';

export interface Choices {
  /**
   * Has to give undefined for an empty list, although the type doesn't say so: the deeds test for
   * that instead of checking the length.
   */
  pick<T>(list: readonly T[]): T;
  /** A text that nothing else has. */
  fresh(): string;
  /** A number from 1 to 99, not used lately. */
  number(): number;
}

/** As much of a phone as its user needs for that. */
export type ActingPhone = Pick<
  TestApp,
  | 'roomActions'
  | 'deviceActions'
  | 'getDeviceList'
  | 'routineActions'
  | 'timerActions'
  | 'findFreeNumber'
  | 'saveAutomation'
  | 'changeEffects'
  | 'joinEffect'
> & {
  store: Pick<StoreAccess, 'getState' | 'dispatch'>;
  routineState: Pick<
    TestApp['routineState'],
    'addRoutineToAllDevices' | 'updateRoutineOnAllDevices' | 'deleteRoutineFromAllDevices'
  >;
};

type Deed = (phone: ActingPhone, choices: Choices) => unknown;

/** No timer that was started runs out meanwhile. */
export const LONG_MS = 600_000;

export const listOf = <K extends 'routines' | 'timers' | 'automations'>({ store }: ActingPhone, kind: K) =>
  Object.values(store.getState()[kind]);

const devicesOf = ({ store, getDeviceList }: ActingPhone) => getDeviceList(store.getState());

export const isLamp = ({ productId }: { productId: string }): boolean => productId.includes('.lighting.');

/**
 * `change` returns only the fields that differ, which are laid over the picked routine. Store and
 * devices get the same `after`, and the devices' part also needs the untouched `before`.
 */
function changeRoutine(
  phone: ActingPhone,
  { pick }: Choices,
  change: (before: Routine) => Partial<Routine>,
): void {
  const { store, routineActions, routineState } = phone;
  const before = pick(listOf(phone, 'routines')) as Routine | undefined;
  if (!before) return;
  const after = { ...before, ...change(before) };
  store.dispatch(routineActions.updateRoutine(after));
  routineState.updateRoutineOnAllDevices(before, after);
}

/** What users do that is saved by itself, the devices' part as their screens do it. */
export const deeds: Record<string, Deed> = {
  // Needs at least one lamp in the home, since the picked one is read without a check.
  makeRoutine(phone, { fresh, number, pick }) {
    const { store, routineActions, routineState, findFreeNumber } = phone;
    const lamps = devicesOf(phone).filter(isLamp);
    const made = {
      ...routine(findFreeNumber('routines'), fresh(), pick(lamps).localDeviceId),
      minute: number() % 60,
    };
    store.dispatch(routineActions.addRoutine(made));
    routineState.addRoutineToAllDevices(made, []);
  },
  setTime: (phone, choices) =>
    changeRoutine(phone, choices, () => {
      // Remainders bring 1 to 99 into range: 24 gives hour 0, and 61 gives minute 1. The day
      // follows from the minute and lies between 1 and 7, here 2.
      const [hour, minute] = [choices.number() % 24, choices.number() % 60];
      return { dayOfWeek: [1 + (minute % 7)], hour, minute };
    }),
  // The new list holds just the first task, which must exist and have a `lampTask`.
  setLight: (phone, choices) =>
    changeRoutine(phone, choices, ({ tasks: [task] }) => ({
      tasks: [{ ...task!, lampTask: { ...task!.lampTask!, brightness: choices.number() } }],
    })),
  removeRoutine(phone, { pick }) {
    const gone = pick(listOf(phone, 'routines')) as Routine | undefined;
    if (!gone) return;
    phone.store.dispatch(phone.routineActions.deleteRoutine(gone.id));
    phone.routineState.deleteRoutineFromAllDevices(gone);
  },
  // Takes the first device without a check, so the home can't be empty.
  makeTimer(phone, { fresh }) {
    const made = timer(phone.findFreeNumber('timers'), fresh(), devicesOf(phone)[0]!.localDeviceId);
    phone.store.dispatch(phone.timerActions.addTimer({ ...made, duration: LONG_MS }));
  },
  setTimer(phone, { pick, number }) {
    const changed = pick(listOf(phone, 'timers'));
    // Stays above `LONG_MS`: 5 gives 605,000 ms, and 99 gives 699,000 ms.
    const duration = LONG_MS + 1000 * number();
    if (changed) phone.store.dispatch(phone.timerActions.updateTimer({ ...changed, duration }));
  },
  removeTimer(phone, { pick }) {
    // Running timers are left out, so with nothing but those there is no deed.
    const gone = pick(listOf(phone, 'timers').filter(({ runningUntil }) => !runningUntil));
    if (gone) phone.store.dispatch(phone.timerActions.deleteTimer(gone.id));
  },
  makeRoom: ({ store, roomActions }, { fresh }) => store.dispatch(roomActions.addRoom(room(fresh()))),
  renameRoom({ store, roomActions }, { pick, fresh }) {
    const room = pick(store.getState().rooms.list);
    if (room) store.dispatch(roomActions.updateRoom({ ...room, name: fresh() }));
  },
  removeRoom({ store, roomActions }, { pick }) {
    const room = pick(store.getState().rooms.list);
    if (room) store.dispatch(roomActions.removeRoom(room.id));
  },
  moveDevice(phone, { pick }) {
    const { store, roomActions } = phone;
    const { localDeviceId, cloudDeviceId, productId } = pick(devicesOf(phone));
    const device = { localDeviceId, cloudDeviceId, productId };
    const rooms = store.getState().rooms.list;
    // Undefined for a device that is in no room; it is then only added.
    const from = rooms.find(({ devices }) =>
      devices.some((member) => member.localDeviceId === localDeviceId),
    );
    // Comparing by identity works because `from` comes out of this same list. If the device's room
    // is the only one, nothing is left to pick and the device stays.
    const to = pick(rooms.filter((room) => room !== from));
    if (!to) return;
    // Both steps use the rooms read above. Leaving the old room first keeps the device from being
    // in two rooms in between.
    if (from) store.dispatch(roomActions.removeDeviceFromRoom({ id: from.id, device }));
    store.dispatch(roomActions.addDeviceToRoom({ id: to.id, device }));
  },
  renameDevice(phone, { pick, fresh }) {
    const { localDeviceId } = pick(devicesOf(phone));
    phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, name: fresh() }));
  },
};

/** Of things (`Ledger.ts`), what is to become of them. */
type Outcome = Record<string, string | undefined>;

/** What the cloud has to take before the phone shows it; the user hears whether it did. */
type SavedDeed = (phone: ActingPhone, choices: Choices) => [Outcome, Promise<boolean>] | undefined;

const condition = (name: string): AutomationCondition => ({
  name,
  device: { entityInfo: [], service: { deviceType: 'light', state: { status: 'on' } } },
});

/**
 * Changes one part, so that name and condition can be followed under separate keys of the outcome.
 */
function changeAutomation(
  phone: ActingPhone,
  { pick, fresh }: Choices,
  part: 'name' | 'condition',
): ReturnType<SavedDeed> {
  const { id } = pick(listOf(phone, 'automations')) ?? {};
  if (!id) return undefined;
  const value = fresh();
  const change: Partial<Automation> = part === 'name' ? { name: value } : { conditions: [condition(value)] };
  let isThere = false;
  // The change is laid over what is stored when the callback runs, not over the phone's copy, so
  // other fields keep their stored values. If the automation has gone meanwhile, the callback
  // returns undefined, which is also how `removeAutomation` deletes, so it isn't created anew.
  const saved = phone.saveAutomation(id, (stored) => {
    isThere = stored !== undefined;
    return stored && { ...stored, ...change };
  });
  // `isThere` is read only after saving, because the callback sets it. The promise gives false if
  // there was nothing left to change.
  return [{ [`automations/${id} ${part}`]: value }, saved.then(() => isThere)];
}

/**
 * `makeEffect` sets this same value in `commands`, which is how its effects are found again here.
 */
const effectsOf = ({ store }: ActingPhone): Effect[] =>
  store.getState().effects.list.filter(({ commands }) => commands === 'mine');

function changeEffect(
  phone: ActingPhone,
  { pick, number }: Choices,
  part: 'colors' | 'icon',
): ReturnType<SavedDeed> {
  const opened = pick(effectsOf(phone));
  if (!opened) return undefined;
  // Pads a single digit to a full colour: 7 gives `#70000` and then `#700000`, while 42 gives
  // `#420000` straight away.
  const value = `#${number()}0000`.padEnd(7, '0').slice(0, 7);
  const edited = { ...opened, [part]: part === 'colors' ? [value] : value };
  // The check looks for the label in the effects handed to the plan, not in the phone's list.
  // Throwing ends the plan before it returns an effect, so a removed one isn't put back.
  // `joinEffect` gets the effect both before and after the edit, along with the current list.
  const saved = phone.changeEffects((effects) => {
    const isThere = effects.some(({ label }) => label === opened.label);
    if (!isThere) throw new Error('Somebody has removed it');
    return phone.joinEffect(opened.id, opened, edited, effects);
  });
  return [{ [`effects/${opened.label} ${part}`]: value }, saved];
}

export const savedDeeds: Record<string, SavedDeed> = {
  makeAutomation(phone, { fresh }) {
    const id = fresh();
    // One fresh text serves as id, name and condition, so both expected values are known before
    // anything is saved.
    const made = { id, name: id, isEnabled: true, triggers: [], actions: [], conditions: [condition(id)] };
    const saved = phone.saveAutomation(id, () => made).then(() => true);
    return [{ [`automations/${id} name`]: id, [`automations/${id} condition`]: id }, saved];
  },
  renameAutomation: (phone, choices) => changeAutomation(phone, choices, 'name'),
  setCondition: (phone, choices) => changeAutomation(phone, choices, 'condition'),
  removeAutomation(phone, { pick }) {
    const { id } = pick(listOf(phone, 'automations')) ?? {};
    if (!id) return undefined;
    // Undefined in place of an automation removes it. In the outcome, undefined likewise stands
    // for a part that should be gone.
    const saved = phone.saveAutomation(id, () => undefined).then(() => true);
    return [{ [`automations/${id} name`]: undefined, [`automations/${id} condition`]: undefined }, saved];
  },
  makeEffect(phone, { fresh }) {
    const label = fresh();
    const made = { label, colors: ['#000000'], commands: 'mine', icon: label };
    // The free number is looked up when the plan runs, not when the deed starts. The outcome
    // therefore goes by label, which is known beforehand.
    const saved = phone.changeEffects(() => ({ id: phone.findFreeNumber('effects'), ...made }));
    return [{ [`effects/${label} colors`]: '#000000', [`effects/${label} icon`]: label }, saved];
  },
  setColors: (phone, choices) => changeEffect(phone, choices, 'colors'),
  setIcon: (phone, choices) => changeEffect(phone, choices, 'icon'),
  removeEffect(phone, { pick }) {
    const gone = pick(effectsOf(phone));
    if (!gone) return undefined;
    // The plan returns a bare id to remove an effect, where `makeEffect` returns a whole one to
    // store it.
    const saved = phone.changeEffects(() => gone.id);
    return [
      { [`effects/${gone.label} colors`]: undefined, [`effects/${gone.label} icon`]: undefined },
      saved,
    ];
  },
};
