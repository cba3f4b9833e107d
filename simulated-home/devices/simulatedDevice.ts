import { isDeepStrictEqual } from 'node:util';
import type { Air } from '../air/air.ts';
import type { HomeClock } from '../clock.ts';
import type { DeviceLinks, DeviceState, LinkedDevice, RestRequest } from '../cloud/deviceLinks.ts';
import type { DeviceRecord } from '../householdRecords.ts';
import { Faults } from '../server/faults.ts';
import { HttpError } from '../server/httpRouter.ts';
import { Journal } from '../server/journal.ts';
import { createMemory, type DeviceMemory } from './deviceMemory.ts';
import { fetchFirmware } from './fetchFirmware.ts';
import { LinksAtHome, type PhoneLink } from './linksAtHome.ts';
import { findProduct } from './products.ts';
import { RoutineSlots, type StoredSlot } from './routineSlots.ts';
import type { Belongings } from './setUp/ownerlessDevice.ts';
import { SetUpMode } from './setUp/setUpMode.ts';
import { readStateRequest } from './stateRequest.ts';

export type Message = Record<string, unknown>;

export interface SimulatedDeviceOptions {
  record: DeviceRecord;
  address: string;
  clock: HomeClock;
  memory: DeviceMemory | undefined;
  air: Air;
  cloudLinks: DeviceLinks;
  /** The certificate by which the device knows the cloud. */
  cloudCertificate: string;
  log: (line: string) => void;
  /** Something changed that must outlast a restart. */
  onRemember: (memory: DeviceMemory) => void;
  /** Its record names a new owner's keys. */
  onSetUp: () => void;
}

const MINUTE = 60_000;

/** How long the cloud waits for a device. */
const CLOUD_PATIENCE = 5000;

/** The answer still goes out before a device leaves the network. */
const LAST_WORDS = 100;

const RESTART = 1000;

interface ChangeOptions {
  /** The phone that asked for the change. */
  asker?: unknown;
  /** What changes in the same breath, where the change itself says nothing else. */
  besides?: DeviceState;
  transitionTime?: number;
}

/** A device of the home: its state, its memory, and its answers to whoever talks to it. */
export class SimulatedDevice implements LinkedDevice {
  readonly deviceId: string;
  readonly productId: string;
  readonly name: string;
  readonly address: string;
  readonly record: DeviceRecord;
  readonly journal = new Journal();
  readonly faults = new Faults();
  readonly links: PhoneLink[] = [];
  /** Addresses of the phones that have proved to know its keys. */
  readonly phones = new Set<string>();
  /** What it shows while it follows the music; it reports nothing of that. */
  musicColor: string | null = null;
  readonly atHome = new LinksAtHome(this);
  readonly setUp: SetUpMode;
  #options: SimulatedDeviceOptions;
  #memory: DeviceMemory;
  #slots: RoutineSlots;
  #isPluggedIn = false;
  #cancelMinute = () => {};
  #restart: NodeJS.Timeout | undefined;
  #said = '';

  constructor(options: SimulatedDeviceOptions) {
    const { record, address, clock, memory } = options;
    this.#options = options;
    this.record = record;
    this.deviceId = record.localDeviceId;
    this.productId = record.productId;
    this.name = record.name;
    this.address = address;
    this.#memory = memory ?? createMemory(record);
    this.setUp = new SetUpMode(this, options.air);
    this.#slots = this.#createSlots();
    this.#slots.resume(this.#memory.state.active_scene);
    if (this.#behaviour.minute) this.#nextMinute(clock);
  }

  get #behaviour() {
    return findProduct(this.productId).behaviour;
  }

  get hardwareRevision(): number {
    return Number.parseInt(this.record.hardwareRevision, 10);
  }

  get hostName(): string {
    return `TOVRA-${this.deviceId.slice(-6)}`;
  }

  get firmwareVersion(): string {
    return this.#memory.firmwareVersion;
  }

  get state(): DeviceState {
    return { ...this.#memory.state, fwversion: this.firmwareVersion };
  }

  /** The scripts it runs on its own. */
  get slots(): readonly StoredSlot[] {
    return this.#memory.slots;
  }

  /** Whether it is on the home's network, and so in touch with the cloud. */
  get connected(): boolean {
    return this.#isPluggedIn;
  }

  /** What it says about itself when it is asked for its system information. */
  get info(): Message {
    return {
      device_id: this.deviceId,
      product_id: this.productId,
      app_ver: this.firmwareVersion,
      hw_version: this.record.hardwareRevision,
      local: { ip_address: this.address },
    };
  }

  /** How strongly a phone hears its own network. */
  get level(): number {
    return this.#memory.level ?? -55;
  }

  async plugIn(): Promise<void> {
    if (this.#isPluggedIn) return;
    if (!this.#memory.isSetUp) {
      if (!this.setUp.isOpen) this.#options.log(`${this.name}: waits to be set up, as ${this.hostName}`);
      return this.setUp.open();
    }
    this.#isPluggedIn = true;
    await this.atHome.plugIn();
    this.#options.cloudLinks.emit('connected', this, true);
    this.#say();
  }

  /** Off the network, as when somebody pulls its plug. */
  async unplug(): Promise<void> {
    clearTimeout(this.#restart);
    await this.setUp.close();
    if (!this.#isPluggedIn) return;
    this.#isPluggedIn = false;
    await this.atHome.unplug();
    this.#options.cloudLinks.emit('connected', this, false);
    this.#options.log(`${this.name}: not on the network`);
    this.#said = '';
  }

  async close(): Promise<void> {
    clearTimeout(this.#restart);
    this.#cancelMinute();
    this.#slots.close();
    this.faults.thaw();
    this.atHome.faults.thaw();
    this.#isPluggedIn = false;
    await this.setUp.close();
    await this.atHome.unplug();
  }

  /** Forgets its owner and waits for a new one. */
  async reset(): Promise<void> {
    this.#forget();
    await this.#startAnew();
  }

  /** Belongs to whoever set it up. */
  adopt({ ssid, aesKey, accessToken }: Belongings): void {
    Object.assign(this.record, { ssid, aesKey, accessToken, onboardingComplete: true });
    this.#remember({ isSetUp: true });
    this.#options.onSetUp();
  }

  /** Takes a message from a phone or the cloud; null when it gives no answer. */
  async receive(message: Message, via: string, asker?: unknown): Promise<Message | null> {
    const what = String(message.type);
    this.journal.add({ via, what, body: message });
    const fault = await (via === 'cloud' ? this.faults : this.atHome.faults).meet(what);
    if (fault?.silent) return null;
    if (fault?.body !== undefined || fault?.status !== undefined) {
      return (fault.body as Message) ?? { type: 'error', error: `Failure ${fault.status}` };
    }
    return this.#answer(message, asker);
  }

  /** Changes the state from outside: a hand at the switch, dirt in the brush. */
  change(change: DeviceState): void {
    this.#apply(change, { besides: this.#endScript(change) });
  }

  readRecord(name: string): DeviceState {
    this.#checkRecord(name);
    return name === 'state' ? this.state : (this.#memory.records?.[name] ?? {});
  }

  writeRecord(name: string, content: unknown): DeviceState {
    this.#checkRecord(name);
    if (name === 'state') this.change(content as DeviceState);
    // An image for one of its controllers is used up, not kept.
    else if (!Buffer.isBuffer(content)) {
      const { records = {} } = this.#memory;
      this.#remember({ records: { ...records, [name]: { ...records[name], ...(content as DeviceState) } } });
    }
    return { type: 'success' };
  }

  #checkRecord(name: string): void {
    if (!findProduct(this.productId).records?.includes(name))
      throw new HttpError(404, `${this.name} has no "${name}"`);
  }

  async command(message: Message): Promise<Message> {
    if (!this.connected) throw new Error(`${this.name} is not connected`);
    return answerInTime(this.receive(message, 'cloud'));
  }

  async rest(request: RestRequest): Promise<{ status: number; body: unknown }> {
    const link = this.links.find((candidate) => candidate.rest);
    if (!this.connected || !link) throw new Error(`${this.name} cannot be reached`);
    return answerInTime(link.rest!(request));
  }

  #answer(message: Message, asker: unknown): Message | Promise<Message> {
    switch (message.type) {
      case 'request':
        return this.#answerRequest(message, asker);
      case 'routine':
        return this.#slots.handle(message);
      case 'ping':
        return { type: 'pong' };
      case 'info':
        return { type: 'info', ...this.info };
      case 'geo':
        // All of the home keeps one time: the machine's own.
        return { type: 'success' };
      case 'fw_update':
        return this.#takeFirmware(message);
      case 'factory_reset':
        this.#forget();
        this.#restart = setTimeout(() => this.#startAnew(), LAST_WORDS);
        return { type: 'success' };
      default:
        return { type: 'error', error: `Unknown command ${message.type}` };
    }
  }

  #answerRequest(message: Message, asker: unknown): Message {
    const request = readStateRequest(message, this.#behaviour);
    if ('error' in request) return { type: 'error', error: request.error };
    if (request.action === 'get') return { type: 'status', ...this.state };
    const { action, change } = request;
    const besides = action === 'set' ? this.#endScript(change) : {};
    const transitionTime = Number(
      message.transitionTime ?? this.#behaviour.pace?.(this.#memory.state, message) ?? 0,
    );
    const keys = this.#apply(change, { asker, besides, transitionTime });
    return { type: 'status', ...Object.fromEntries(keys.map((key) => [key, this.#memory.state[key]])) };
  }

  /** A hand on the controls ends what plays by itself; answers what that changes. */
  #endScript(change: DeviceState): DeviceState {
    const isNew = (key: string) => key in change && !isDeepStrictEqual(change[key], this.#memory.state[key]);
    if (!this.#behaviour.interrupts.some(isNew) || !this.#slots.stop()) return {};
    return this.#behaviour.scene(null);
  }

  /** Takes over a change with all that it brings about; answers the keys concerned. */
  #apply(change: DeviceState, { asker, besides, transitionTime = 0 }: ChangeOptions = {}): string[] {
    const { state } = this.#memory;
    const full = { ...besides, ...this.#behaviour.follow(state, change) };
    const news = Object.entries(full).filter(([key, value]) => !isDeepStrictEqual(state[key], value));
    if (news.length > 0) {
      const changed = Object.fromEntries(news);
      this.#remember({ state: { ...state, ...changed } });
      if (this.#isPluggedIn) {
        for (const link of this.links) link.report(changed, asker);
        this.#options.cloudLinks.emit('state', this, changed);
      }
      this.#say(transitionTime);
    }
    return Object.keys(full);
  }

  #say(transitionTime = 0): void {
    const words = this.#behaviour.describe(this.#memory.state);
    if (words === this.#said) return;
    this.#said = words;
    const pace = transitionTime >= 100 ? ` (over ${transitionTime / 1000} s)` : '';
    this.#options.log(`${this.name}: ${words}${pace}`);
  }

  #remember(news: Partial<DeviceMemory>): void {
    this.#memory = { ...this.#memory, ...news };
    this.#options.onRemember(this.#memory);
  }

  async #startAnew(): Promise<void> {
    await this.unplug();
    await this.plugIn();
  }

  #forget(): void {
    const { firmwareVersion, level } = this.#memory;
    this.#slots.close();
    this.#remember({
      ...createMemory(this.record),
      firmwareVersion,
      level,
      isSetUp: false,
      records: undefined,
    });
    this.#slots = this.#createSlots();
  }

  /** Says so once it holds the whole image, and then starts anew with it. */
  async #takeFirmware({ url }: Message): Promise<Message> {
    const { cloudCertificate, cloudLinks, log } = this.#options;
    try {
      const link = new URL(String(url));
      log(`${this.name}: loads new firmware from ${link.host}`);
      const firmwareVersion = await fetchFirmware(this, link, cloudCertificate);
      if (!this.#isPluggedIn) throw new Error('The plug was pulled');
      this.#restart = setTimeout(async () => {
        await this.unplug();
        this.#remember({ firmwareVersion });
        this.#restart = setTimeout(async () => {
          await this.plugIn();
          log(`${this.name}: runs ${firmwareVersion}`);
          cloudLinks.emit('state', this, { fwversion: firmwareVersion });
        }, RESTART);
      }, LAST_WORDS);
      return { type: 'success' };
    } catch (error) {
      log(`${this.name}: stays with its firmware. ${(error as Error).message}`);
      return { type: 'error', error: (error as Error).message };
    }
  }

  #createSlots(): RoutineSlots {
    return new RoutineSlots({
      clock: this.#options.clock,
      max: this.hardwareRevision >= 3 ? 12 : 16,
      keeps: this.#behaviour.keepsUtc?.(this.hardwareRevision) ? 'utc' : 'local',
      stored: this.#memory.slots,
      run: (step) => this.#apply(this.#behaviour.run(step)),
      onScene: (scene) => this.#apply(this.#behaviour.scene(scene)),
      onChange: (slots) => this.#remember({ slots }),
    });
  }

  #nextMinute(clock: HomeClock): void {
    const minutes = Math.floor(clock.now() / MINUTE) + 1;
    this.#cancelMinute = clock.at(minutes * MINUTE, () => {
      this.#nextMinute(clock);
      this.#apply(this.#behaviour.minute!(this.#memory.state, minutes));
    });
  }
}

/** A silent device is given up after a while. */
async function answerInTime<T>(answer: Promise<T | null>): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const patience = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), CLOUD_PATIENCE);
  });
  const given = await Promise.race([answer, patience]);
  clearTimeout(timer);
  if (given === null) throw new Error('The device does not answer');
  return given;
}
