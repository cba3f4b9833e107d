import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isConnected } from '#/communication/connections/findLink';
import { logS } from '#/core/logging/log';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import { getRoutineById, getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { refreshFreeSlots } from './freeSlots';
import { findShiftedRoutines, type PhoneClock, readPhoneClock } from './routineClocks';
import { dequeueRoutine, queueRoutine } from './routineQueue';
import { deleteSlot, isRefusal, listSlots, putRoutine, Refusal } from './slotCommands';
import { findTask } from './slotPuts';

/** What the work depends on. */
const readPlan = (): unknown[] => {
  const state = getState();
  return [getDeviceList(state), getRoutines(state)];
};

/** What a full device might take a routine for that it has refused. */
const readChances = (localDeviceId: string, routineId: number): unknown[] => {
  const state = getState();
  const device = getDeviceById(localDeviceId)(state);
  const slots = String(device?.routineInfoList?.map(({ id }) => id));
  return [getRoutineById(routineId)(state), slots, device?.openSlotCount];
};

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
  #isStopped = false;
  /** Devices being asked and routines being worked, which may outlast a rest. */
  #underWay = new Set<string>();
  /** Routines that found a device full, with its chances at that time. */
  #refused = new Map<string, unknown[]>();
  /** Written again in this run. Two phones that disagree about the time must not do it in turns for ever. */
  #shifted = new Set<string>();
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
    this.#schedule();
  }

  stop(): void {
    this.#isStopped = true;
    for (const unsubscribe of this.#unsubscribe) unsubscribe();
    for (const timer of this.#resting.values()) clearTimeout(timer);
  }

  /** Changes of one moment share a pass. */
  #schedule(): void {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    queueMicrotask(() => {
      this.#isScheduled = false;
      if (!this.#isStopped) this.#pass();
    });
  }

  #pass(): void {
    const devices = getDeviceList(getState());
    const rest = 1000 * devices.filter((device) => device.routinesRequireUpdate?.length !== 0).length;
    const resting = new Set(this.#resting.keys());
    const clock = readPhoneClock(); // asking the browser for its time zone takes a while
    for (const device of devices) {
      this.#queueShifted(device, clock);
      const { localDeviceId, routinesRequireUpdate: queue, routinesRequireUpdateSince: since = 0 } = device;
      if (!queue?.length || !isConnected(localDeviceId)) continue;
      // Even while nothing may be worked: a chance that passes by would be missed.
      const ready = queue.filter((id) => !this.#isStillRefused(localDeviceId, id));
      const isListNew = device.routineInfoUpdatedAt !== undefined && since <= device.routineInfoUpdatedAt;
      if (resting.has(isListNew ? 'working' : 'asking')) continue;
      if (!isListNew) {
        this.#rest('asking', rest);
        void this.#once(localDeviceId, () => listSlots(localDeviceId).catch(() => {}));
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

  #queueShifted(device: DeviceRecord, clock: PhoneClock): void {
    const { localDeviceId, routinesRequireUpdate = [] } = device;
    for (const id of findShiftedRoutines(device, clock)) {
      if (routinesRequireUpdate.includes(id) || this.#shifted.has(`${localDeviceId}/${id}`)) continue;
      const routine = getRoutineById(id)(getState());
      if (routine?.isEnabled && findTask(routine, device)) queueRoutine(localDeviceId, id);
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
    const routine = getRoutineById(id)(getState());
    const isDone = routine ? await this.#bringInStep(device, routine) : await this.#remove(device, id);
    // What was changed meanwhile has yet to reach the device.
    if (!isDone || getRoutineById(id)(getState()) !== routine) return;
    this.#refused.delete(`${localDeviceId}/${id}`);
    this.#shifted.add(`${localDeviceId}/${id}`);
    dequeueRoutine(localDeviceId, id, routine ? 'routineInStep' : 'routineRemoved');
    refreshFreeSlots(localDeviceId);
  }

  /** Takes off a routine that is no more. */
  async #remove({ localDeviceId }: DeviceRecord, id: number): Promise<boolean> {
    try {
      await deleteSlot(localDeviceId, id);
      return true;
    } catch (error) {
      logS('DeviceStateProvider: routine delete operations', error);
      return isRefusal(error, Refusal.ANY);
    }
  }

  async #bringInStep(device: DeviceRecord, routine: Routine): Promise<boolean> {
    const { localDeviceId } = device;
    const task = findTask(routine, device);
    const isListed = listsRoutine(device, routine.id);
    const chances = readChances(localDeviceId, routine.id);
    try {
      // Even if it is not listed: the order to store it may have been on its way.
      if (!routine.isEnabled || !task) await deleteSlot(localDeviceId, routine.id);
      else {
        if (isListed && !(await this.#makeRoom(localDeviceId, routine.id))) return false;
        await putRoutine(routine, task, device, getEffects(getState()));
      }
      return true;
    } catch (error) {
      logS('DeviceStateProvider: routine CRUD operations', error);
      if (isRefusal(error, Refusal.FULL)) this.#refused.set(`${localDeviceId}/${routine.id}`, chances);
      return isRefusal(error, Refusal.UNKNOWN);
    }
  }

  /** Before a new version is stored, the old one goes; a device that has none is ready as well. */
  async #makeRoom(localDeviceId: string, id: number): Promise<boolean> {
    try {
      await deleteSlot(localDeviceId, id);
      return true;
    } catch (error) {
      logS('DeviceStateProvider: routine update', error);
      return isRefusal(error, Refusal.ANY);
    }
  }
}
