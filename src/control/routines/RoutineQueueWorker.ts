import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isConnected } from '#/communication/connections/findLink';
import { logS } from '#/core/logging/log';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { type DeviceRecord, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import { getRoutineById, getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import { QUARTER_HOUR_MS } from '#/platform/timeZone';
import { refreshFreeSlots } from './freeSlots';
import { getRoutineClock, isShifted } from './routineClocks';
import { clearSlot, isRefusal, listSlots, putRoutine, Refusal } from './slotCommands';
import { findTask } from './slotPuts';
import { checkSlot, dequeueSlot, isForNewerApp, readQueue, untilKnown } from './slotQueue';
import { isTimerOn, noteTimerGone } from './timerState';

/** What the work depends on. */
const readPlan = (): unknown[] => {
  const state = getState();
  return [getDeviceList(state), getRoutines(state), getTimers(state)];
};

/** What a full device might take a routine for that it has refused. */
const readChances = (localDeviceId: string, routineId: number): unknown[] => {
  const state = getState();
  const device = getDeviceById(localDeviceId)(state);
  const slots = String(device?.routineInfoList?.map(({ id }) => id));
  return [getRoutineById(routineId)(state), slots, device?.openSlotCount];
};

/** Until a device that has not taken a change is told again: each time, the cloud is asked what holds by then. */
const RETRY_MS = 4_000;

/** A running timer needs its slot. */
const isOpen = (localDeviceId: string, id: number): boolean =>
  readQueue(localDeviceId).includes(id) && !isForNewerApp(id) && !isTimerOn(localDeviceId, id);

const differ = (before: unknown[], now: unknown[]): boolean =>
  now.some((part, index) => part !== before[index]);

const listsRoutine = ({ routineInfoList }: DeviceRecord, routineId: number): boolean =>
  !!routineInfoList?.some(({ id }) => id === routineId);

/**
 * Brings the routines on the devices in step with the store. Changes wait in the devices' records;
 * what a device does not take is tried again as long as the app runs.
 */
export class RoutineQueueWorker {
  /** What has to rest for a while after it was done, with the timer that ends its rest. */
  #resting = new Map<'asking' | 'working', ReturnType<typeof setTimeout>>();
  #isScheduled = false;
  /** Devices being asked and routines being worked, which may outlast a rest. */
  #underWay = new Set<string>();
  /** Routines that found a device full, with its chances at that time. */
  #refused = new Map<string, unknown[]>();
  /** Written again in this run, with the time. Two phones that disagree about it must not do it in turns for ever. */
  #shifted = new Set<string>();
  /** By device, the state of its queue when this phone asked for its slots: which of two clocks was ahead says nothing. */
  #listed = new Map<string, number | undefined>();
  #stopping = new AbortController();
  #quarter: ReturnType<typeof setTimeout> | undefined;
  /** The clocks may have been changed since the devices' ones were compared. */
  #isNewQuarter = true;
  #unsubscribe: (() => void)[];

  constructor() {
    let seen = readPlan();
    this.#unsubscribe = [
      subscribeToStore(() => {
        const now = readPlan();
        if (differ(seen, now)) this.#schedule();
        seen = now;
      }),
      // A device that comes back changes no record.
      useConnectionStore.subscribe(({ connections }, { connections: before }) => {
        const isBack = Object.values(connections).some(
          ({ localDeviceId, status }) =>
            status === ConnectionStatus.connected && before[localDeviceId]?.status !== status,
        );
        if (isBack) this.#schedule();
      }),
    ];
    this.#followClock();
  }

  stop(): void {
    this.#stopping.abort();
    clearTimeout(this.#quarter);
    for (const unsubscribe of this.#unsubscribe) unsubscribe();
    for (const timer of this.#resting.values()) clearTimeout(timer);
  }

  /** An app may stay open for days, over a change of the clocks. */
  #followClock(): void {
    this.#isNewQuarter = true;
    this.#schedule();
    const rest = QUARTER_HOUR_MS - (Date.now() % QUARTER_HOUR_MS);
    this.#quarter = setTimeout(() => this.#followClock(), rest);
  }

  /** Changes of one moment share a pass. */
  #schedule(): void {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      if (!this.#stopping.signal.aborted) this.#pass();
    });
  }

  #pass(): void {
    const devices = getDeviceList(getState());
    const rest = 1000 * devices.filter((device) => device.routinesRequireUpdate?.length !== 0).length;
    const resting = new Set(this.#resting.keys());
    if (this.#isNewQuarter) {
      this.#isNewQuarter = false;
      for (const device of devices) this.#queueShifted(device);
    }
    for (const device of devices) {
      const { localDeviceId, routinesRequireUpdate: queue, routinesRequireUpdateSince: since } = device;
      if (!queue?.length || !isConnected(localDeviceId)) continue;
      const open = queue.filter((id) => isOpen(localDeviceId, id));
      if (open.length === 0) continue;
      // Even while nothing may be worked: a chance that passes by would be missed.
      const ready = open.filter((id) => !this.#isStillRefused(localDeviceId, id));
      const isListNew = this.#listed.has(localDeviceId) && this.#listed.get(localDeviceId) === since;
      if (resting.has(isListNew ? 'working' : 'asking')) continue;
      if (!isListNew) {
        this.#rest('asking', rest);
        void this.#once(localDeviceId, () => this.#list(device));
        continue;
      }
      for (const id of ready) {
        this.#rest('working', rest);
        void this.#once(`${localDeviceId}/${id}`, () => this.#work(device, id));
      }
    }
  }

  #rest(after: 'asking' | 'working', milliseconds: number): void {
    if (this.#resting.has(after)) return;
    const end = () => {
      this.#resting.delete(after);
      this.#schedule();
    };
    this.#resting.set(after, setTimeout(end, milliseconds));
  }

  async #once(key: string, run: () => Promise<void>): Promise<void> {
    if (this.#underWay.has(key)) return;
    this.#underWay.add(key);
    await run();
    this.#underWay.delete(key);
  }

  async #list({ localDeviceId, routinesRequireUpdateSince: since }: DeviceRecord): Promise<void> {
    try {
      await listSlots(localDeviceId);
    } catch {
      return; // it is asked again
    }
    this.#listed.set(localDeviceId, since);
    this.#schedule();
  }

  #queueShifted(device: DeviceRecord): void {
    const { localDeviceId, routineClocks = {} } = device;
    for (const id of Object.keys(routineClocks).map(Number)) {
      const routine = getRoutineById(id)(getState());
      if (!routine?.isEnabled || !findTask(routine, device) || !isShifted(routine, device)) continue;
      const key = `${localDeviceId}/${id}/${getRoutineClock(routine, device).utcOffset}`;
      if (this.#shifted.has(key)) continue;
      this.#shifted.add(key);
      checkSlot(localDeviceId, id);
    }
  }

  #isStillRefused(localDeviceId: string, id: number): boolean {
    const key = `${localDeviceId}/${id}`;
    const before = this.#refused.get(key);
    if (before && differ(before, readChances(localDeviceId, id))) this.#refused.delete(key);
    return this.#refused.has(key);
  }

  async #work(device: DeviceRecord, id: number): Promise<void> {
    const { localDeviceId } = device;
    await untilKnown(localDeviceId, id);
    if (this.#stopping.signal.aborted || !isOpen(localDeviceId, id)) return;
    const routine = getRoutineById(id)(getState());
    const isDone = routine ? await this.#bringInStep(device, routine) : await this.#remove(device, id);
    // What was changed meanwhile has yet to reach the device.
    if (!isDone) return sleep(RETRY_MS);
    if (getRoutineById(id)(getState()) !== routine) return;
    this.#refused.delete(`${localDeviceId}/${id}`);
    dequeueSlot(localDeviceId, id, routine ? 'routineInStep' : 'routineRemoved');
    refreshFreeSlots(localDeviceId);
  }

  /** Takes off a routine that is no more, or a timer that no longer runs. */
  async #remove({ localDeviceId }: DeviceRecord, id: number): Promise<boolean> {
    try {
      await clearSlot(localDeviceId, id, 'DeviceStateProvider: routine delete operations');
      noteTimerGone(localDeviceId, id);
      return true;
    } catch {
      return false;
    }
  }

  async #bringInStep(device: DeviceRecord, routine: Routine): Promise<boolean> {
    const { localDeviceId } = device;
    const task = findTask(routine, device);
    const isListed = listsRoutine(device, routine.id);
    const chances = readChances(localDeviceId, routine.id);
    try {
      // Even if it is not listed: the order to store it may have been on its way.
      if (isListed || !routine.isEnabled || !task) await clearSlot(localDeviceId, routine.id);
      if (routine.isEnabled && task) await putRoutine(routine, task, device, getEffects(getState()));
      return true;
    } catch (error) {
      logS('DeviceStateProvider: routine CRUD operations', error);
      if (isRefusal(error, Refusal.FULL)) this.#refused.set(`${localDeviceId}/${routine.id}`, chances);
      return isRefusal(error, Refusal.UNKNOWN);
    }
  }
}
