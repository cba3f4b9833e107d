import type { Effect } from '#/devices/effects/effect';
import type { Automation, AutomationCondition } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { OnboardingContext } from '#/onboarding/onboardingContext';
import { routine, timer } from './busyPhone';
import { factsOf, type Ledger } from './Ledger';
import { home, type Phone } from './phonesOfOneCloud';
import { homeOf } from './wholeHome';

export interface Choices {
  pick<T>(list: readonly T[]): T;
  /** A text that nothing else has. */
  fresh(): string;
  /** A number from 1 to 99, not used lately. */
  number(): number;
}

type Deed = (phone: Phone, choices: Choices) => unknown;

/** No timer that was started runs out meanwhile. */
const LONG_MS = 600_000;

const listOf = <K extends 'routines' | 'timers' | 'automations'>({ store }: Phone, kind: K) =>
  Object.values(store.getState()[kind]);

const isLamp = ({ productId }: { productId: string }): boolean => productId.includes('.lighting.');

function changeRoutine(phone: Phone, { pick }: Choices, change: (before: Routine) => Partial<Routine>): void {
  const { store, routineActions, routineState } = phone;
  const before = pick(listOf(phone, 'routines')) as Routine | undefined;
  if (!before) return;
  const after = { ...before, ...change(before) };
  store.dispatch(routineActions.updateRoutine(after));
  routineState.updateRoutineOnAllDevices(before, after);
}

/** What users do that is saved by itself, the devices' part as their screens do it. */
const deeds: Record<string, Deed> = {
  makeRoutine(phone, { fresh, number, pick }) {
    const { store, routineActions, routineState, findFreeNumber } = phone;
    const lamps = phone.devices().filter(isLamp);
    const made = {
      ...routine(findFreeNumber('routines'), fresh(), pick(lamps).localDeviceId),
      minute: number() % 60,
    };
    store.dispatch(routineActions.addRoutine(made));
    routineState.addRoutineToAllDevices(made, []);
  },
  setTime: (phone, choices) =>
    changeRoutine(phone, choices, () => ({ hour: choices.number() % 24, minute: choices.number() % 60 })),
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
  makeTimer(phone, { fresh }) {
    const made = timer(phone.findFreeNumber('timers'), fresh(), phone.devices()[0]!.localDeviceId);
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
  makeRoom: (phone, { fresh }) => phone.addRoom(fresh()),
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
    const { localDeviceId, cloudDeviceId, productId } = pick(phone.devices());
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
  renameDevice(phone, { pick, fresh }) {
    const { localDeviceId } = pick(phone.devices());
    phone.store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, name: fresh() }));
  },
};

/** Of things (`Ledger.ts`), what is to become of them. */
type Outcome = Record<string, string | undefined>;

/** What the cloud has to take before the phone shows it; the user hears whether it did. */
type SavedDeed = (phone: Phone, choices: Choices) => [Outcome, Promise<boolean>] | undefined;

const condition = (name: string): AutomationCondition => ({
  name,
  device: { entityInfo: [], service: { deviceType: 'light', state: { status: 'on' } } },
});

function changeAutomation(
  phone: Phone,
  { pick, fresh }: Choices,
  part: 'name' | 'condition',
): ReturnType<SavedDeed> {
  const { id } = pick(listOf(phone, 'automations')) ?? {};
  if (!id) return undefined;
  const value = fresh();
  const change: Partial<Automation> = part === 'name' ? { name: value } : { conditions: [condition(value)] };
  let isThere = false;
  const saved = phone.saveAutomation(id, (stored) => {
    isThere = stored !== undefined;
    return stored && { ...stored, ...change };
  });
  return [{ [`automations/${id} ${part}`]: value }, saved.then(() => isThere)];
}

const effectsOf = ({ store }: Phone): Effect[] =>
  store.getState().effects.list.filter(({ commands }) => commands === 'mine');

function changeEffect(
  phone: Phone,
  { pick, number }: Choices,
  part: 'colors' | 'icon',
): ReturnType<SavedDeed> {
  const opened = pick(effectsOf(phone));
  if (!opened) return undefined;
  const value = `#${number()}0000`.padEnd(7, '0').slice(0, 7);
  const edited = { ...opened, [part]: part === 'colors' ? [value] : value };
  const saved = phone.changeEffects((effects) => {
    const isThere = effects.some(({ label }) => label === opened.label);
    if (!isThere) throw new Error('Somebody has removed it');
    return phone.joinEffect(opened.id, opened, edited, effects);
  });
  return [{ [`effects/${opened.label} ${part}`]: value }, saved];
}

const savedDeeds: Record<string, SavedDeed> = {
  makeAutomation(phone, { fresh }) {
    const id = fresh();
    const made = { id, name: id, isEnabled: true, triggers: [], actions: [], conditions: [condition(id)] };
    const saved = phone.saveAutomation(id, () => made).then(() => true);
    return [{ [`automations/${id} name`]: id, [`automations/${id} condition`]: id }, saved];
  },
  renameAutomation: (phone, choices) => changeAutomation(phone, choices, 'name'),
  setCondition: (phone, choices) => changeAutomation(phone, choices, 'condition'),
  removeAutomation(phone, { pick }) {
    const { id } = pick(listOf(phone, 'automations')) ?? {};
    if (!id) return undefined;
    const saved = phone.saveAutomation(id, () => undefined).then(() => true);
    return [{ [`automations/${id} name`]: undefined, [`automations/${id} condition`]: undefined }, saved];
  },
  makeEffect(phone, { fresh }) {
    const label = fresh();
    const made = { label, colors: ['#000000'], commands: 'mine', icon: label };
    const saved = phone.changeEffects(() => ({ id: phone.findFreeNumber('effects'), ...made }));
    return [{ [`effects/${label} colors`]: '#000000', [`effects/${label} icon`]: label }, saved];
  },
  setColors: (phone, choices) => changeEffect(phone, choices, 'colors'),
  setIcon: (phone, choices) => changeEffect(phone, choices, 'icon'),
  removeEffect(phone, { pick }) {
    const gone = pick(effectsOf(phone));
    if (!gone) return undefined;
    const saved = phone.changeEffects(() => gone.id);
    return [
      { [`effects/${gone.label} colors`]: undefined, [`effects/${gone.label} icon`]: undefined },
      saved,
    ];
  },
};

/** Its user waits until the devices have answered. */
async function toggleTimer(phone: Phone, { pick }: Choices): Promise<void> {
  const timer = pick(listOf(phone, 'timers').filter(({ duration }) => duration >= LONG_MS));
  const run = timer?.runningUntil ? phone.stopTimer : phone.startTimer;
  if (timer) await run(timer).catch(() => {});
}

/** By device, when somebody set it up again; that takes longer than a list is on its way. */
const setUpAt = new Map<string, number>();

/** Somebody resets a lamp, and sets it up again with this phone: it comes home while life goes on. */
async function setUpAgain(
  phone: Phone,
  { pick, fresh }: Choices,
  change: (deed: () => unknown) => Promise<void>,
) {
  const isFree = (id: string) => Date.now() - (setUpAt.get(id) ?? 0) > 2 * phone.connectionTimes.settling;
  const ids = phone.devices().map(({ localDeviceId }) => localDeviceId);
  const known = new Set(ids.filter(isFree));
  const lamp = pick(home.devices.filter(({ deviceId, record }) => known.has(deviceId) && isLamp(record)));
  if (!lamp) return;
  setUpAt.set(lamp.deviceId, Date.now());
  await lamp.reset();
  const { localDeviceId, productId, manufacturerId, hardwareRevision } = lamp.record;
  const device = {
    unit_id: localDeviceId,
    product_id: productId,
    manufacturer_id: manufacturerId,
    hw_version: hardwareRevision,
    fw_version: lamp.firmwareVersion,
    fw_build: '',
  };
  const found = { device, ssid: 'Home', bleUuid: '', devicesInUse: [] as string[] } as OnboardingContext;
  const { signal } = new AbortController();
  const keys = await phone.createKeys(found, signal);
  await change(async () => {
    await phone.forgetFormerDevice(found, signal);
    phone.saveDevice({ ...found, ...keys });
    // By "Lamp 5" nobody could tell it from the one before.
    phone.store.dispatch(phone.deviceActions.updateDeviceWithoutSync({ localDeviceId, name: fresh() }));
  });
  lamp.adopt({ ssid: 'Home', password: '', timezone: '', ...keys });
  await lamp.plugIn();
}

/** Anything that a user can do to a home at a moment; answers what it was. */
export async function doAnything(
  phone: Phone,
  who: string,
  choices: Choices,
  ledger: Ledger,
): Promise<string> {
  const name = choices.pick([...Object.keys(deeds), ...Object.keys(savedDeeds), 'toggleTimer', 'setUpAgain']);
  const change = async (deed: () => unknown) => {
    const before = factsOf(homeOf(phone));
    await deed();
    ledger.note(who, before, factsOf(homeOf(phone)));
  };
  if (name === 'toggleTimer') await toggleTimer(phone, choices);
  else if (name === 'setUpAgain') await setUpAgain(phone, choices, change);
  else if (deeds[name]) await change(() => deeds[name]!(phone, choices));
  if (!savedDeeds[name]) return name;
  const before = factsOf(homeOf(phone));
  const [outcome, saved] = savedDeeds[name](phone, choices) ?? [];
  if (!outcome) return name;
  const after = new Map(before);
  for (const [thing, value] of Object.entries(outcome))
    if (value === undefined) after.delete(thing);
    else after.set(thing, value);
  const noted = ledger.note(who, before, after, false);
  const learn = (isSaved: boolean) => {
    for (const deed of noted) deed.isSure = isSaved;
  };
  // The phone may have been put away.
  saved?.then(learn, () => {});
  return name;
}
