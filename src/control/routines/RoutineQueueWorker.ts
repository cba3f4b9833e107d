import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isConnected } from '#/communication/connections/findLink';
import { homeTime } from '#/core/homeTime';
import { logS } from '#/core/logging/log';
import { sameData } from '#/core/sameData';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { ageOf, getNextPause } from '#/core/time';
import { type DeviceRecord, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { getRoutineById, getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import { QUARTER_HOUR_MS } from '#/platform/timeZone';
import { refreshFreeSlots } from './freeSlots';
import { getRoutineClock, isShifted } from './routineClocks';
import { clearSlot, isRefusal, listSlots, Refusal, replaceRoutine } from './slotCommands';
import { findTask } from './slotPuts';
import { checkSlot, dequeueSlot, isForNewerApp, readQueue, untilKnown } from './slotQueue';
import { isTimerOn, noteTimerGone } from './timerState';

/** What the work depends on. */
const readPlan = (): unknown[] => {
  const state = getState();
  return [getDeviceList(state), getRoutines(state), getTimers(state)];
};

/** What a device is to do: tell its slots, or take what one of them is to hold. */
type Task = 'list' | number;

/** What a device might do now that it has not done before. */
const readChances = (localDeviceId: string, task: Task): unknown[] => {
  const state = getState();
  const routine = task === 'list' ? undefined : getRoutineById(task)(state);
  const device = getDeviceById(localDeviceId)(state);
  const slots = String(device?.routineInfoList?.map(({ id }) => id));
  const link = useConnectionStore.getState().getConnection(localDeviceId)?.client;
  const { openSlotCount, routinesRequireUpdateSince } = device ?? {};
  return [routine, slots, openSlotCount, routinesRequireUpdateSince, link];
};

interface Failure {
  at: number;
  /** Milliseconds until the next try. */
  pause: number;
  chances: unknown[];
}

/** Before each try, the cloud is asked what holds by then. */
const FIRST_PAUSE_MS = 4_000;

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
  /** Tasks by device, which may outlast a rest. */
  #underWay = new Set<string>();
  #failures = new Map<string, Failure>();
  /** Written again in this run, with the time. Two phones that disagree about it must not do it in turns for ever. */
  #shifted = new Set<string>();
  /** By device, the state of its queue when this phone asked for its slots: which of two clocks was ahead says nothing. */
  #listed = new Map<string, number | undefined>();
  #stopping = new AbortController();
  #quarter: ReturnType<typeof setTimeout> | undefined;
  /** By device, the clocks of its routines that were compared with the home's in this quarter of an hour. */
  #compared = new Map<string, DeviceRecord['routineClocks']>();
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
    this.#compared.clear();
    this.#schedule();
    const rest = QUARTER_HOUR_MS - (homeTime() % QUARTER_HOUR_MS);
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
    for (const device of devices) this.#queueShifted(device);
    for (const device of devices) {
      const { localDeviceId, routinesRequireUpdate: queue } = device;
      if (!queue?.length || !isConnected(localDeviceId)) continue;
      const open = queue.filter((id) => isOpen(localDeviceId, id));
      if (open.length === 0) continue;
      // Even while nothing may be worked: a chance that passes by would be missed.
      const ready = open.filter((id) => !this.#isHeldBack(localDeviceId, id));
      const isListNew = this.#isListNew(device);
      if (resting.has(isListNew ? 'working' : 'asking')) continue;
      if (!isListNew) {
        if (this.#isHeldBack(localDeviceId, 'list')) continue;
        this.#rest('asking', rest);
        void this.#try(localDeviceId, 'list', () => this.#list(device));
        continue;
      }
      for (const id of ready) {
        this.#rest('working', rest);
        void this.#try(localDeviceId, id, () => this.#work(localDeviceId, id));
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

  /** What has failed rests before the next try, each time for longer. */
  async #try(localDeviceId: string, task: Task, run: () => Promise<void>): Promise<void> {
    const key = `${localDeviceId}/${task}`;
    if (this.#underWay.has(key)) return;
    this.#underWay.add(key);
    const chances = readChances(localDeviceId, task);
    try {
      await run();
      this.#failures.delete(key);
    } catch (error) {
      logS('DeviceStateProvider: routine CRUD operations', error);
      this.#noteFailure(key, chances, isRefusal(error, Refusal.FULL));
    }
    this.#underWay.delete(key);
    this.#schedule();
  }

  #noteFailure(key: string, chances: unknown[], isFull: boolean): void {
    const { pause: before } = this.#failures.get(key) ?? {};
    const failure = { at: Date.now(), pause: before ? getNextPause(before) : FIRST_PAUSE_MS, chances };
    this.#failures.set(key, failure);
    if (isFull) failure.pause = Number.POSITIVE_INFINITY;
    else
      setTimeout(() => {
        failure.at = 0; // timers may run out a moment early
        this.#schedule();
      }, failure.pause);
  }

  /** Until the pause is over, or the chances have changed. */
  #isHeldBack(localDeviceId: string, task: Task): boolean {
    const key = `${localDeviceId}/${task}`;
    const failure = this.#failures.get(key);
    if (failure && differ(failure.chances, readChances(localDeviceId, task))) this.#failures.delete(key);
    else if (failure) return ageOf(failure.at) < failure.pause;
    return false;
  }

  async #list({ localDeviceId, routinesRequireUpdateSince: since }: DeviceRecord): Promise<void> {
    await listSlots(localDeviceId);
    this.#listed.set(localDeviceId, since);
  }

  #isListNew({ localDeviceId, routinesRequireUpdateSince: since }: DeviceRecord): boolean {
    return this.#listed.has(localDeviceId) && this.#listed.get(localDeviceId) === since;
  }

  #queueShifted(device: DeviceRecord): void {
    const { localDeviceId, routineClocks = {} } = device;
    if (sameData(this.#compared.get(localDeviceId), routineClocks)) return;
    this.#compared.set(localDeviceId, routineClocks);
    for (const id of Object.keys(routineClocks).map(Number)) {
      const routine = getRoutineById(id)(getState());
      if (!routine?.isEnabled || !findTask(routine, device) || !isShifted(routine, device)) continue;
      const key = `${localDeviceId}/${id}/${getRoutineClock(routine, device).utcOffset}`;
      if (this.#shifted.has(key)) continue;
      this.#shifted.add(key);
      checkSlot(localDeviceId, id);
    }
  }

  async #work(localDeviceId: string, id: number): Promise<void> {
    await untilKnown(localDeviceId, id);
    const device = getDeviceById(localDeviceId)(getState());
    if (!device || this.#stopping.signal.aborted || !isOpen(localDeviceId, id)) return;
    const routine = getRoutineById(id)(getState());
    if (routine) await this.#bringInStep(device, routine);
    else await clearSlot(localDeviceId, id, 'DeviceStateProvider: routine delete operations');
    // What was changed meanwhile has yet to reach the device.
    if (getRoutineById(id)(getState()) !== routine) return;
    if (!routine) noteTimerGone(localDeviceId, id);
    dequeueSlot(localDeviceId, id, routine ? 'routineInStep' : 'routineRemoved');
    refreshFreeSlots(localDeviceId);
  }

  async #bringInStep(device: DeviceRecord, routine: Routine): Promise<void> {
    const mayHoldIt = !this.#isListNew(device) || listsRoutine(device, routine.id);
    try {
      await replaceRoutine(routine, device, mayHoldIt);
    } catch (error) {
      if (!isRefusal(error, Refusal.UNKNOWN)) throw error;
    }
  }
}
