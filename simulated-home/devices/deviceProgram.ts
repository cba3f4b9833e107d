import { isDeepStrictEqual } from 'node:util';
import type { HomeClock } from '../clock.ts';
import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { DeviceRecord } from '../householdRecords.ts';
import { HttpError } from '../server/httpRouter.ts';
import { readTimezone } from '../timezone.ts';
import { createMemory, type DeviceMemory } from './deviceMemory.ts';
import { findProduct } from './products.ts';
import { RoutineSlots } from './routineSlots.ts';
import { readStateRequest } from './stateRequest.ts';

export type Message = Record<string, unknown>;

export interface DeviceProgramOptions {
  record: DeviceRecord;
  clock: HomeClock;
  memory: DeviceMemory | undefined;
  log: (line: string) => void;
  /** Called after every change to the device's memory, which has to survive a restart. */
  onMemoryChange: (memory: DeviceMemory) => void;
  /** Called with the changed fields of the state. `requester` is the phone that requested the change. */
  onChange: (change: DeviceState, requester: unknown) => void;
}

interface ChangeOptions {
  requester?: unknown;
  /** Whether a user made the change, at the device or in the app. Such a change can stop a running script. */
  isByUser?: boolean;
  transitionTime?: number;
}

/** Merges the stored memory into the product's initial state, which may have more fields by now. */
function restoreMemory(record: DeviceRecord, memory: DeviceMemory | undefined): DeviceMemory {
  const initial = createMemory(record);
  return { ...initial, ...memory, state: { ...initial.state, ...memory?.state } };
}

/** A device's state, memory and scripts. Messages are handled in the same way, whichever connection they come from. */
export class DeviceProgram {
  #options: DeviceProgramOptions;
  #memory: DeviceMemory;
  #slots: RoutineSlots;
  #cancelMinutes = () => {};
  #loggedState = '';

  constructor(options: DeviceProgramOptions) {
    this.#options = options;
    this.#memory = restoreMemory(options.record, options.memory);
    this.#slots = this.#createSlots();
    this.#slots.resume(this.#memory.state.active_scene);
    const { minute } = this.#behaviour;
    if (minute)
      this.#cancelMinutes = options.clock.everyMinute((minutes) =>
        this.#apply(minute(this.#memory.state, minutes)),
      );
  }

  get memory(): Readonly<DeviceMemory> {
    return this.#memory;
  }

  get #product() {
    return findProduct(this.#options.record.productId);
  }

  get #behaviour() {
    return this.#product.behaviour;
  }

  updateMemory(changes: Partial<DeviceMemory>): void {
    this.#memory = { ...this.#memory, ...changes };
    this.#options.onMemoryChange(this.#memory);
  }

  /** Deletes the owner's data and settings, but keeps the firmware. */
  reset(): void {
    const { firmwareVersion, level } = this.#memory;
    this.#slots.close();
    this.updateMemory({
      ...createMemory(this.#options.record),
      firmwareVersion,
      level,
      isSetUp: false,
      records: undefined,
    });
    this.#slots = this.#createSlots();
  }

  close(): void {
    this.#cancelMinutes();
    this.#slots.close();
  }

  /** Changes the state as if something happened to the device, such as a press on its switch. */
  change(change: DeviceState): void {
    if (Object.values(change).includes(null)) throw new HttpError(400, 'No device can hold null');
    this.#apply(change, { isByUser: true });
  }

  /** Handles a "request" message, which reads or changes the state. */
  answerRequest(message: Message, requester: unknown): Message {
    const request = readStateRequest(message, this.#behaviour);
    if ('error' in request) return { type: 'error', error: request.error };
    const { state, firmwareVersion } = this.#memory;
    if (request.action === 'get') return { type: 'status', ...state, fwversion: firmwareVersion };
    const { action, change } = request;
    const transitionTime = Number(
      message.transitionTime ?? this.#behaviour.getTransitionTime?.(state, message) ?? 0,
    );
    const keys = this.#apply(change, { requester, isByUser: action === 'set', transitionTime });
    return { type: 'status', ...Object.fromEntries(keys.map((key) => [key, this.#memory.state[key]])) };
  }

  setTimezone(timezone: string): void {
    this.#options.record.timezone = timezone;
    this.#slots.reschedule();
  }

  /** Handles a "routine" message, which is about stored scripts. */
  answerRoutine(message: Message): Message {
    return this.#slots.handle(message);
  }

  readRecord(name: string): DeviceState {
    this.#checkRecord(name);
    const { state, firmwareVersion, records } = this.#memory;
    return name === 'state' ? { ...state, fwversion: firmwareVersion } : (records?.[name] ?? {});
  }

  writeRecord(name: string, content: unknown): DeviceState {
    this.#checkRecord(name);
    if (name === 'state') this.change(content as DeviceState);
    // Firmware images for the device's controllers aren't stored.
    else if (!Buffer.isBuffer(content)) {
      const { records = {} } = this.#memory;
      this.updateMemory({
        records: { ...records, [name]: { ...records[name], ...(content as DeviceState) } },
      });
    }
    return { type: 'success' };
  }

  /** Logs the state in words, unless the last log line was the same. */
  logState(transitionTime = 0): void {
    const description = this.#behaviour.describe(this.#memory.state);
    if (description === this.#loggedState) return;
    this.#loggedState = description;
    const duration = transitionTime >= 100 ? ` (over ${transitionTime / 1000} s)` : '';
    this.#options.log(`${this.#options.record.name}: ${description}${duration}`);
  }

  /** Makes the next `logState` log the state even if it hasn't changed. */
  forgetLoggedState(): void {
    this.#loggedState = '';
  }

  #checkRecord(name: string): void {
    if (!this.#product.records?.includes(name))
      throw new HttpError(404, `${this.#options.record.name} has no "${name}"`);
  }

  /** Stops the running script if the change interrupts it. Returns the changes that follow from the stop. */
  #interruptScript(change: DeviceState): DeviceState {
    const isNew = (key: string) => key in change && !isDeepStrictEqual(change[key], this.#memory.state[key]);
    if (!this.#behaviour.interruptingFields.some(isNew) || !this.#slots.stop()) return {};
    return this.#behaviour.scene(null);
  }

  /** Applies a change with all its consequences, and returns the names of the affected fields. */
  #apply(change: DeviceState, { requester, isByUser, transitionTime }: ChangeOptions = {}): string[] {
    const { state } = this.#memory;
    const followed = this.#behaviour.withConsequences(state, change);
    const full = isByUser ? { ...this.#interruptScript(followed), ...followed } : followed;
    const changes = Object.entries(full).filter(([key, value]) => !isDeepStrictEqual(state[key], value));
    if (changes.length > 0) {
      const changed = Object.fromEntries(changes);
      this.updateMemory({ state: { ...state, ...changed } });
      this.#options.onChange(changed, requester);
      this.logState(transitionTime);
    }
    return Object.keys(full);
  }

  #createSlots(): RoutineSlots {
    const { clock, record } = this.#options;
    const hardwareRevision = Number.parseInt(record.hardwareRevision, 10);
    return new RoutineSlots({
      clock,
      max: hardwareRevision >= 3 ? 12 : 16,
      utcOffset: this.#behaviour.usesUtc?.(hardwareRevision)
        ? () => 0
        : (time) => readTimezone(record.timezone)(time),
      stored: this.#memory.slots,
      run: (step) => this.#apply(this.#behaviour.run(step)),
      onScene: (scene) => this.#apply(this.#behaviour.scene(scene)),
      onChange: (slots) => this.updateMemory({ slots }),
    });
  }
}
