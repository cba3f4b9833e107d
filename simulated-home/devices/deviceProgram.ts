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
  /** Something changed that must outlast a restart. */
  onRemember: (memory: DeviceMemory) => void;
  /** These keys of the state have new values; `asker` is the phone that wanted it. */
  onChange: (change: DeviceState, asker: unknown) => void;
}

interface ChangeOptions {
  /** The phone that asked for the change. */
  asker?: unknown;
  /** A hand on the controls, which may end what plays by itself. */
  isByHand?: boolean;
  transitionTime?: number;
}

/** What it remembers, over what its product begins with: that may have more to tell since then. */
function recall(record: DeviceRecord, memory: DeviceMemory | undefined): DeviceMemory {
  const beginning = createMemory(record);
  return { ...beginning, ...memory, state: { ...beginning.state, ...memory?.state } };
}

/** What runs in a device, whoever it talks to: its state, its memory and the scripts that it plays. */
export class DeviceProgram {
  #options: DeviceProgramOptions;
  #memory: DeviceMemory;
  #slots: RoutineSlots;
  #cancelMinutes = () => {};
  #said = '';

  constructor(options: DeviceProgramOptions) {
    this.#options = options;
    this.#memory = recall(options.record, options.memory);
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

  remember(news: Partial<DeviceMemory>): void {
    this.#memory = { ...this.#memory, ...news };
    this.#options.onRemember(this.#memory);
  }

  /** Forgets its owner and all that it was told. */
  forget(): void {
    const { firmwareVersion, level } = this.#memory;
    this.#slots.close();
    this.remember({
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

  /** Changes the state from outside: a hand at the switch, dirt in the brush. */
  change(change: DeviceState): void {
    if (Object.values(change).includes(null)) throw new HttpError(400, 'No device can hold null');
    this.#apply(change, { isByHand: true });
  }

  /** Takes a "request" message, which asks for the state or changes it. */
  answerRequest(message: Message, asker: unknown): Message {
    const request = readStateRequest(message, this.#behaviour);
    if ('error' in request) return { type: 'error', error: request.error };
    const { state, firmwareVersion } = this.#memory;
    if (request.action === 'get') return { type: 'status', ...state, fwversion: firmwareVersion };
    const { action, change } = request;
    const transitionTime = Number(message.transitionTime ?? this.#behaviour.pace?.(state, message) ?? 0);
    const keys = this.#apply(change, { asker, isByHand: action === 'set', transitionTime });
    return { type: 'status', ...Object.fromEntries(keys.map((key) => [key, this.#memory.state[key]])) };
  }

  /** Learns how the clocks go where it is. */
  keepTime(timezone: string): void {
    this.#options.record.timezone = timezone;
    this.#slots.reschedule();
  }

  /** Takes a "routine" message about the scripts that it plays on its own. */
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
    // An image for one of its controllers is used up, not kept.
    else if (!Buffer.isBuffer(content)) {
      const { records = {} } = this.#memory;
      this.remember({ records: { ...records, [name]: { ...records[name], ...(content as DeviceState) } } });
    }
    return { type: 'success' };
  }

  /** Tells the people at home how it is, if they have not heard that yet. */
  say(transitionTime = 0): void {
    const words = this.#behaviour.describe(this.#memory.state);
    if (words === this.#said) return;
    this.#said = words;
    const pace = transitionTime >= 100 ? ` (over ${transitionTime / 1000} s)` : '';
    this.#options.log(`${this.#options.record.name}: ${words}${pace}`);
  }

  /** The next time it says how it is, whatever it said before. */
  fallSilent(): void {
    this.#said = '';
  }

  #checkRecord(name: string): void {
    if (!this.#product.records?.includes(name))
      throw new HttpError(404, `${this.#options.record.name} has no "${name}"`);
  }

  /** Ends what plays by itself, if the change does that; answers what else changes by it. */
  #endScript(change: DeviceState): DeviceState {
    const isNew = (key: string) => key in change && !isDeepStrictEqual(change[key], this.#memory.state[key]);
    if (!this.#behaviour.interrupts.some(isNew) || !this.#slots.stop()) return {};
    return this.#behaviour.scene(null);
  }

  /** Takes over a change with all that it brings about; answers the keys concerned. */
  #apply(change: DeviceState, { asker, isByHand, transitionTime }: ChangeOptions = {}): string[] {
    const { state } = this.#memory;
    const followed = this.#behaviour.follow(state, change);
    const full = isByHand ? { ...this.#endScript(followed), ...followed } : followed;
    const news = Object.entries(full).filter(([key, value]) => !isDeepStrictEqual(state[key], value));
    if (news.length > 0) {
      const changed = Object.fromEntries(news);
      this.remember({ state: { ...state, ...changed } });
      this.#options.onChange(changed, asker);
      this.say(transitionTime);
    }
    return Object.keys(full);
  }

  #createSlots(): RoutineSlots {
    const { clock, record } = this.#options;
    const hardwareRevision = Number.parseInt(record.hardwareRevision, 10);
    return new RoutineSlots({
      clock,
      max: hardwareRevision >= 3 ? 12 : 16,
      utcOffset: this.#behaviour.keepsUtc?.(hardwareRevision)
        ? () => 0
        : (time) => readTimezone(record.timezone)(time),
      stored: this.#memory.slots,
      run: (step) => this.#apply(this.#behaviour.run(step)),
      onScene: (scene) => this.#apply(this.#behaviour.scene(scene)),
      onChange: (slots) => this.remember({ slots }),
    });
  }
}
