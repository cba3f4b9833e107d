import { isUnsavedHere } from '#/communication/cloud/sync/settingsSyncSlice';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isConnected } from '#/communication/connections/findLink';
import { cloudTime } from '#/core/cloudTime';
import { logS } from '#/core/logging/log';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { ageOf, getNextRetryDelay } from '#/core/time';
import { type DeviceRecord, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { getRoutineById, getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { QUARTER_HOUR_MS } from '#/platform/timeZone';
import { refreshFreeSlots } from './freeSlots';
import { getClockLag } from './getClockLag';
import { clearSlot, isRefusal, listSlots, Refusal, replaceRoutine } from './slotCommands';
import { findTask } from './slotPuts';
import { dequeueSlot, isForNewerApp, queueCheck, readQueue, untilKnown } from './slotQueue';
import { isTimerOn, recordDeletedTimer } from './timerCommands';

const readQueueInputs = (): unknown[] => {
  const state = getState();
  return [getDeviceList(state), getRoutines(state), getTimers(state)];
};

/** Either a request for a device's list of slots, or the number of a slot to update. */
type Task = 'list' | number;

/** Returns the values that a failed task may depend on. As soon as any of them changes, the task is retried. */
const readRetryTriggers = (localDeviceId: string, task: Task): unknown[] => {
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
  /** In milliseconds. */
  pause: number;
  retryTriggers: unknown[];
}

/** The pause after the first failure. Shorter pauses would strain the cloud, which is read before each attempt. */
const FIRST_PAUSE_MS = 4_000;

/** Whether this slot has to be updated now. Running timers and schedules for newer apps must not be touched. */
const isDue = (localDeviceId: string, id: number): boolean =>
  readQueue(localDeviceId).includes(id) && !isForNewerApp(id) && !isTimerOn(localDeviceId, id);

const differ = (before: unknown[], now: unknown[]): boolean =>
  now.some((part, index) => part !== before[index]);

const listsRoutine = ({ routineInfoList }: DeviceRecord, routineId: number): boolean =>
  !!routineInfoList?.some(({ id }) => id === routineId);

/**
 * Keeps the routines on the devices up to date with the store. Changes are queued in the devices' records. A change
 * that a device doesn't accept is retried while the app is running.
 */
export class RoutineQueueWorker {
  /** The kinds of work that are paused at the moment, with the timer that ends the pause. */
  #pauses = new Map<'listing' | 'updating', ReturnType<typeof setTimeout>>();
  #isScheduled = false;
  /** The keys of the tasks in flight. Tasks may take longer than a pause, and must not be started twice. */
  #inFlight = new Set<string>();
  #failures = new Map<string, Failure>();
  /**
   * The clock lag for which each device last got its routines again. The same lag isn't corrected twice in a row, or two
   * phones that disagree about it would overwrite each other forever.
   */
  #resentLags = new Map<string, number>();
  /**
   * Each device's `routinesRequireUpdateSince` when its slots were last listed. If that has changed, the slots are
   * listed again. It is only compared for equality, because the times may be from different phones' clocks.
   */
  #listedQueueTimes = new Map<string, number | undefined>();
  #stopping = new AbortController();
  #clockTimer: ReturnType<typeof setTimeout> | undefined;
  #unsubscribe: (() => void)[];

  constructor() {
    let seen = readQueueInputs();
    this.#unsubscribe = [
      subscribeToStore(() => {
        const now = readQueueInputs();
        if (differ(seen, now)) this.#schedule();
        seen = now;
      }),
      // Checks the queues when a device reconnects, which changes only the connection store.
      useConnectionStore.subscribe(({ connections }, { connections: before }) => {
        const isBack = Object.values(connections).some(
          ({ localDeviceId, status }) =>
            status === ConnectionStatus.connected && before[localDeviceId]?.status !== status,
        );
        if (isBack) this.#schedule();
      }),
    ];
    this.#watchClocks();
  }

  stop(): void {
    this.#stopping.abort();
    clearTimeout(this.#clockTimer);
    for (const unsubscribe of this.#unsubscribe) unsubscribe();
    for (const timer of this.#pauses.values()) clearTimeout(timer);
  }

  /** Schedules a pass every quarter of an hour, because clocks may go forward or back while the app is open. */
  #watchClocks(): void {
    this.#schedule();
    const rest = QUARTER_HOUR_MS - (cloudTime() % QUARTER_HOUR_MS);
    this.#clockTimer = setTimeout(() => this.#watchClocks(), rest);
  }

  /** Schedules a pass over all queues. Changes at the same moment share one pass. */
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
    const pauseLength = 1000 * devices.filter((device) => device.routinesRequireUpdate?.length !== 0).length;
    const paused = new Set(this.#pauses.keys());
    for (const device of devices) this.#checkClock(device);
    for (const device of devices) {
      const { localDeviceId, routinesRequireUpdate: queue } = device;
      if (!queue?.length || !isConnected(localDeviceId)) continue;
      const due = queue.filter((id) => isDue(localDeviceId, id));
      if (due.length === 0) continue;
      // Call `#isHeldBack` even during a pause. It notices changes that allow a retry, and these may be undone before
      // the pause ends.
      const ready = due.filter((id) => !this.#isHeldBack(localDeviceId, id));
      const isListCurrent = this.#isListCurrent(device);
      if (paused.has(isListCurrent ? 'updating' : 'listing')) continue;
      if (!isListCurrent) {
        if (this.#isHeldBack(localDeviceId, 'list')) continue;
        this.#pause('listing', pauseLength);
        void this.#runTask(localDeviceId, 'list', () => this.#list(device));
        continue;
      }
      for (const id of ready) {
        this.#pause('updating', pauseLength);
        void this.#runTask(localDeviceId, id, () => this.#updateSlot(localDeviceId, id));
      }
    }
  }

  #pause(work: 'listing' | 'updating', milliseconds: number): void {
    if (this.#pauses.has(work)) return;
    const end = () => {
      this.#pauses.delete(work);
      this.#schedule();
    };
    this.#pauses.set(work, setTimeout(end, milliseconds));
  }

  /** Retries the task with backoff if it fails. */
  async #runTask(localDeviceId: string, task: Task, run: () => Promise<void>): Promise<void> {
    const key = `${localDeviceId}/${task}`;
    if (this.#inFlight.has(key)) return;
    this.#inFlight.add(key);
    const retryTriggers = readRetryTriggers(localDeviceId, task);
    try {
      await run();
      this.#failures.delete(key);
    } catch (error) {
      logS('DeviceStateProvider: routine CRUD operations', error);
      this.#noteFailure(key, retryTriggers, isRefusal(error, Refusal.FULL));
    }
    this.#inFlight.delete(key);
    this.#schedule();
  }

  #noteFailure(key: string, retryTriggers: unknown[], isFull: boolean): void {
    const { pause: before } = this.#failures.get(key) ?? {};
    const failure = {
      at: Date.now(),
      pause: before ? getNextRetryDelay(before) : FIRST_PAUSE_MS,
      retryTriggers,
    };
    this.#failures.set(key, failure);
    if (isFull) failure.pause = Number.POSITIVE_INFINITY;
    else
      setTimeout(() => {
        failure.at = 0; // ends the wait, even if this timer fires a moment too early
        this.#schedule();
      }, failure.pause);
  }

  /** Whether a failed task has to wait for its retry. The wait ends early if one of its retry triggers changes. */
  #isHeldBack(localDeviceId: string, task: Task): boolean {
    const key = `${localDeviceId}/${task}`;
    const failure = this.#failures.get(key);
    if (failure && differ(failure.retryTriggers, readRetryTriggers(localDeviceId, task)))
      this.#failures.delete(key);
    else if (failure) return ageOf(failure.at) < failure.pause;
    return false;
  }

  async #list({ localDeviceId, routinesRequireUpdateSince: since }: DeviceRecord): Promise<void> {
    await listSlots(localDeviceId);
    this.#listedQueueTimes.set(localDeviceId, since);
  }

  #isListCurrent({ localDeviceId, routinesRequireUpdateSince: since }: DeviceRecord): boolean {
    return this.#listedQueueTimes.has(localDeviceId) && this.#listedQueueTimes.get(localDeviceId) === since;
  }

  /** Sends a device its routines again if its clock lag has changed since it got them. */
  #checkClock(device: DeviceRecord): void {
    const { localDeviceId, clockLag: lagBefore } = device;
    const clockLag = getClockLag(device);
    if (lagBefore === clockLag) return;
    // A new device has neither a lag nor routines.
    if (lagBefore === undefined) {
      updateExistingDevice({ localDeviceId, clockLag, debugId: 'checkClock' });
    } else if (this.#resentLags.get(localDeviceId) !== clockLag) {
      this.#resentLags.set(localDeviceId, clockLag);
      void this.#resendRoutines(device, clockLag);
    }
  }

  /**
   * Queues all routines of a device, and stores the new clock lag. Before that, the cloud is read, for two reasons:
   * - This phone may not know all routines yet. With the new lag, no phone would notice that one still has the old time.
   * - If another phone has already stored the new lag, it has queued the routines as well. It can't know routines that
   *   the cloud lacks, so this phone queues these in any case.
   */
  async #resendRoutines(device: DeviceRecord, clockLag: number): Promise<void> {
    const { localDeviceId } = device;
    const queueAll = (routines: Routine[]) => {
      for (const routine of routines)
        if (routine.isEnabled && findTask(routine, device)) queueCheck(localDeviceId, routine.id);
    };
    const isUnsaved = ({ id }: Routine) => isUnsavedHere(getState(), 'routines', String(id));
    queueAll(getRoutines(getState()).filter(isUnsaved));
    await homeSync.untilRead();
    const isDone = getDeviceById(localDeviceId)(getState())?.clockLag === clockLag;
    if (isDone || this.#stopping.signal.aborted) return;
    queueAll(getRoutines(getState()));
    updateExistingDevice({ localDeviceId, clockLag, debugId: 'resendRoutines' });
  }

  async #updateSlot(localDeviceId: string, id: number): Promise<void> {
    await untilKnown(localDeviceId, id);
    const device = getDeviceById(localDeviceId)(getState());
    if (!device || this.#stopping.signal.aborted || !isDue(localDeviceId, id)) return;
    const routine = getRoutineById(id)(getState());
    const clockLag = getClockLag(device);
    if (routine) await this.#sendRoutine(device, routine);
    else await clearSlot(localDeviceId, id, 'DeviceStateProvider: routine delete operations');
    // If the routine or the clock lag has changed in the meantime, the new version hasn't reached the device yet.
    if (getRoutineById(id)(getState()) !== routine || getClockLag(device) !== clockLag) return;
    if (!routine) recordDeletedTimer(localDeviceId, id);
    dequeueSlot(localDeviceId, id, routine ? 'routineInStep' : 'routineRemoved');
    refreshFreeSlots(localDeviceId);
  }

  async #sendRoutine(device: DeviceRecord, routine: Routine): Promise<void> {
    const mayHaveOldVersion = !this.#isListCurrent(device) || listsRoutine(device, routine.id);
    try {
      await replaceRoutine(routine, device, mayHaveOldVersion);
    } catch (error) {
      if (!isRefusal(error, Refusal.UNKNOWN)) throw error;
    }
  }
}
