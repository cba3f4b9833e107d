import type { StoreAccess } from '#/core/store/storeAccess';
import type { Effect } from '#/devices/effects/effect';
import type { Automation, AutomationCondition } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import {
  createAutomation,
  createEffect,
  createRoom,
  createRoutine,
  createTimer,
  EFFECT_COMMANDS,
} from '../newRecords';
import type { TestApp } from '../startTestApp';
import type { Choices } from './choices';

/** The parts of a phone that the actions need. */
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
  | 'mergeEffect'
> & {
  store: Pick<StoreAccess, 'getState' | 'dispatch'>;
  routineCommands: Pick<
    TestApp['routineCommands'],
    'addRoutineToAllDevices' | 'updateRoutineOnAllDevices' | 'deleteRoutineFromAllDevices'
  >;
};

type UserAction = (phone: ActingPhone, choices: Choices) => unknown;

/** A duration that no timer reaches during a test. */
export const LONG_MS = 600_000;

export const listOf = <K extends 'routines' | 'timers' | 'automations'>({ store }: ActingPhone, kind: K) =>
  Object.values(store.getState()[kind]);

const devicesOf = ({ store, getDeviceList }: ActingPhone) => getDeviceList(store.getState());

export const isLamp = ({ productId }: { productId: string }): boolean => productId.includes('.lighting.');

function changeRoutine(
  phone: ActingPhone,
  { pick }: Choices,
  change: (before: Routine) => Partial<Routine>,
): void {
  const { store, routineActions, routineCommands } = phone;
  const before = pick(listOf(phone, 'routines')) as Routine | undefined;
  if (!before) return;
  const after = { ...before, ...change(before) };
  store.dispatch(routineActions.updateRoutine(after));
  routineCommands.updateRoutineOnAllDevices(before, after);
}

/** Actions whose results are uploaded automatically. Devices get the same commands as from the app's screens. */
export const userActions: Record<string, UserAction> = {
  makeRoutine(phone, { uniqueName, number, pick }) {
    const { store, routineActions, routineCommands, findFreeNumber } = phone;
    const lamps = devicesOf(phone).filter(isLamp);
    const id = findFreeNumber('routines');
    const made = {
      ...createRoutine({ id, name: uniqueName(), lamp: pick(lamps).localDeviceId }),
      minute: number() % 60,
    };
    store.dispatch(routineActions.addRoutine(made));
    routineCommands.addRoutineToAllDevices(made, []);
  },
  setTime: (phone, choices) =>
    changeRoutine(phone, choices, () => {
      const [hour, minute] = [choices.number() % 24, choices.number() % 60];
      return { dayOfWeek: [1 + (minute % 7)], hour, minute };
    }),
  setLight: (phone, choices) =>
    changeRoutine(phone, choices, ({ tasks: [task] }) => ({
      tasks: [{ ...task!, lampTask: { ...task!.lampTask!, brightness: choices.number() } }],
    })),
  removeRoutine(phone, { pick }) {
    const gone = pick(listOf(phone, 'routines')) as Routine | undefined;
    if (!gone) return;
    phone.store.dispatch(phone.routineActions.deleteRoutine(gone.id));
    phone.routineCommands.deleteRoutineFromAllDevices(gone);
  },
  makeTimer(phone, { uniqueName }) {
    const id = phone.findFreeNumber('timers');
    const made = createTimer({ id, name: uniqueName(), lamp: devicesOf(phone)[0]!.localDeviceId });
    phone.store.dispatch(phone.timerActions.addTimer({ ...made, duration: LONG_MS }));
  },
  setTimer(phone, { pick, number }) {
    const changed = pick(listOf(phone, 'timers'));
    const duration = LONG_MS + 1000 * number();
    if (changed) phone.store.dispatch(phone.timerActions.updateTimer({ ...changed, duration }));
  },
  removeTimer(phone, { pick }) {
    const gone = pick(listOf(phone, 'timers').filter(({ runningUntil }) => !runningUntil));
    if (gone) phone.store.dispatch(phone.timerActions.deleteTimer(gone.id));
  },
  makeRoom: ({ store, roomActions }, { uniqueName }) =>
    store.dispatch(roomActions.addRoom(createRoom(uniqueName()))),
  renameRoom({ store, roomActions }, { pick, uniqueName }) {
    const room = pick(store.getState().rooms.list);
    if (room) store.dispatch(roomActions.updateRoom({ ...room, name: uniqueName() }));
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
    const from = rooms.find(({ devices }) =>
      devices.some((member) => member.localDeviceId === localDeviceId),
    );
    const to = pick(rooms.filter((room) => room !== from));
    if (!to) return;
    if (from) store.dispatch(roomActions.removeDeviceFromRoom({ id: from.id, device }));
    store.dispatch(roomActions.addDeviceToRoom({ id: to.id, device }));
  },
  renameDevice(phone, { pick, uniqueName }) {
    const { localDeviceId } = pick(devicesOf(phone));
    phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, name: uniqueName() }));
  },
};

interface PendingChange {
  /** The value that each changed field should have afterwards (see `Facts` in `facts.ts`). */
  outcome: Record<string, string | undefined>;
  /** Resolves to whether the cloud has saved the change. */
  saved: Promise<boolean>;
}

/**
 * An action whose result the phone shows only once the cloud has saved it. Returns undefined if nothing can be changed
 * in this way.
 */
type CloudAction = (phone: ActingPhone, choices: Choices) => PendingChange | undefined;

const condition = (name: string): AutomationCondition => ({
  name,
  device: { entityInfo: [], service: { deviceType: 'light', state: { status: 'on' } } },
});

function changeAutomation(
  phone: ActingPhone,
  { pick, uniqueName }: Choices,
  part: 'name' | 'condition',
): ReturnType<CloudAction> {
  const { id } = pick(listOf(phone, 'automations')) ?? {};
  if (!id) return undefined;
  const value = uniqueName();
  const change: Partial<Automation> = part === 'name' ? { name: value } : { conditions: [condition(value)] };
  let isThere = false;
  const saved = phone.saveAutomation(id, (stored) => {
    isThere = stored !== undefined;
    return stored && { ...stored, ...change };
  });
  return { outcome: { [`automations/${id} ${part}`]: value }, saved: saved.then(() => isThere) };
}

const effectsOf = ({ store }: ActingPhone): Effect[] =>
  store.getState().effects.list.filter(({ commands }) => commands === EFFECT_COMMANDS);

function changeEffect(
  phone: ActingPhone,
  { pick, number }: Choices,
  part: 'colors' | 'icon',
): ReturnType<CloudAction> {
  const opened = pick(effectsOf(phone));
  if (!opened) return undefined;
  const value = `#${number()}0000`.padEnd(7, '0').slice(0, 7);
  const edited = { ...opened, [part]: part === 'colors' ? [value] : value };
  const saved = phone.changeEffects((effects) => {
    const isThere = effects.some(({ label }) => label === opened.label);
    if (!isThere) throw new Error(`The effect "${opened.label}" has been removed`);
    return phone.mergeEffect(opened.id, opened, edited, effects);
  });
  return { outcome: { [`effects/${opened.label} ${part}`]: value }, saved };
}

export const cloudActions: Record<string, CloudAction> = {
  makeAutomation(phone, { uniqueName }) {
    const id = uniqueName();
    const made = { ...createAutomation(id), conditions: [condition(id)] };
    const saved = phone.saveAutomation(id, () => made).then(() => true);
    return { outcome: { [`automations/${id} name`]: id, [`automations/${id} condition`]: id }, saved };
  },
  renameAutomation: (phone, choices) => changeAutomation(phone, choices, 'name'),
  setCondition: (phone, choices) => changeAutomation(phone, choices, 'condition'),
  removeAutomation(phone, { pick }) {
    const { id } = pick(listOf(phone, 'automations')) ?? {};
    if (!id) return undefined;
    const saved = phone.saveAutomation(id, () => undefined).then(() => true);
    const outcome = { [`automations/${id} name`]: undefined, [`automations/${id} condition`]: undefined };
    return { outcome, saved };
  },
  makeEffect(phone, { uniqueName }) {
    const label = uniqueName();
    const saved = phone.changeEffects(() => ({
      ...createEffect(phone.findFreeNumber('effects'), label),
      icon: label,
    }));
    return { outcome: { [`effects/${label} colors`]: '#ff0000', [`effects/${label} icon`]: label }, saved };
  },
  setColors: (phone, choices) => changeEffect(phone, choices, 'colors'),
  setIcon: (phone, choices) => changeEffect(phone, choices, 'icon'),
  removeEffect(phone, { pick }) {
    const gone = pick(effectsOf(phone));
    if (!gone) return undefined;
    const saved = phone.changeEffects(() => gone.id);
    const outcome = {
      [`effects/${gone.label} colors`]: undefined,
      [`effects/${gone.label} icon`]: undefined,
    };
    return { outcome, saved };
  },
};
