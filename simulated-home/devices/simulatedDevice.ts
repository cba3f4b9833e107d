import type { Air } from '../air/air.ts';
import type { DeviceLinks, DeviceState, LinkedDevice, RestRequest } from '../cloud/deviceLinks.ts';
import type { DeviceRecord } from '../householdRecords.ts';
import { Faults } from '../server/faults.ts';
import { Journal } from '../server/journal.ts';
import { DeviceProgram, type DeviceProgramOptions, type Message } from './deviceProgram.ts';
import { fetchFirmware } from './fetchFirmware.ts';
import { LinksAtHome, type PhoneLink } from './linksAtHome.ts';
import type { StoredSlot } from './routineSlots.ts';
import { Timezone } from './setUp/handOver.ts';
import type { Belongings } from './setUp/ownerlessDevice.ts';
import { SetUpMode } from './setUp/setUpMode.ts';

export interface SimulatedDeviceOptions
  extends Pick<DeviceProgramOptions, 'record' | 'clock' | 'memory' | 'log' | 'onRemember'> {
  address: string;
  air: Air;
  cloudLinks: DeviceLinks;
  /** The certificate by which the device knows the cloud. */
  cloudCertificate: string;
  /** Its record names a new owner's keys, or another time zone. */
  onRecordChange: () => void;
}

/** How long the cloud waits for a device. */
const CLOUD_PATIENCE = 5000;

/** The answer still goes out before a device leaves the network. */
const LAST_WORDS = 100;

const RESTART = 1000;

/** A device of the home: what runs in it, and its links to phones and the cloud. */
export class SimulatedDevice implements LinkedDevice {
  readonly deviceId: string;
  readonly productId: string;
  readonly name: string;
  address: string;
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
  #program: DeviceProgram;
  #isPluggedIn = false;
  #restart: NodeJS.Timeout | undefined;

  constructor(options: SimulatedDeviceOptions) {
    const { record, address, air } = options;
    this.#options = options;
    this.record = record;
    this.deviceId = record.localDeviceId;
    this.productId = record.productId;
    this.name = record.name;
    this.address = address;
    this.#program = new DeviceProgram({
      ...options,
      onChange: (change, asker) => this.#report(change, asker),
    });
    this.setUp = new SetUpMode(this, air);
  }

  get hardwareRevision(): number {
    return Number.parseInt(this.record.hardwareRevision, 10);
  }

  get hostName(): string {
    return `TOVRA-${this.deviceId.slice(-6)}`;
  }

  get firmwareVersion(): string {
    return this.#program.memory.firmwareVersion;
  }

  get state(): DeviceState {
    return { ...this.#program.memory.state, fwversion: this.firmwareVersion };
  }

  /** The scripts it runs on its own. */
  get slots(): readonly StoredSlot[] {
    return this.#program.memory.slots;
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
    return this.#program.memory.level ?? -55;
  }

  async plugIn(): Promise<void> {
    if (this.#isPluggedIn) return;
    if (!this.#program.memory.isSetUp) {
      if (!this.setUp.isOpen) this.#options.log(`${this.name}: waits to be set up, as ${this.hostName}`);
      return this.setUp.open();
    }
    this.#isPluggedIn = true;
    await this.atHome.plugIn();
    this.#options.cloudLinks.emit('connected', this, true);
    this.#program.say();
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
    this.#program.fallSilent();
  }

  /** The router gives it another address. */
  async move(address: string): Promise<void> {
    const isAtHome = this.atHome.connected;
    await this.atHome.unplug();
    this.address = address;
    if (isAtHome) await this.atHome.plugIn();
  }

  async close(): Promise<void> {
    clearTimeout(this.#restart);
    this.#program.close();
    this.faults.thaw();
    this.atHome.faults.thaw();
    this.#isPluggedIn = false;
    await this.setUp.close();
    await this.atHome.unplug();
  }

  /** Forgets its owner and waits for a new one. */
  async reset(): Promise<void> {
    this.#program.forget();
    await this.#startAnew();
  }

  /** Belongs to whoever set it up. */
  adopt({ ssid, aesKey, accessToken, timezone }: Belongings): void {
    Object.assign(this.record, { ssid, aesKey, accessToken, onboardingComplete: true });
    this.#program.keepTime(timezone);
    this.#program.remember({ isSetUp: true });
    this.#options.onRecordChange();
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
    this.#program.change(change);
  }

  readRecord(name: string): DeviceState {
    return this.#program.readRecord(name);
  }

  writeRecord(name: string, content: unknown): DeviceState {
    return this.#program.writeRecord(name, content);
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
        return this.#program.answerRequest(message, asker);
      case 'routine':
        return this.#program.answerRoutine(message);
      case 'ping':
        return { type: 'pong' };
      case 'info':
        return { type: 'info', ...this.info };
      case 'geo':
        return this.#keepTime(message);
      case 'fw_update':
        return this.#takeFirmware(message);
      case 'factory_reset':
        this.#program.forget();
        this.#restart = setTimeout(() => this.#startAnew(), LAST_WORDS);
        return { type: 'success' };
      default:
        return { type: 'error', error: `Unknown command ${message.type}` };
    }
  }

  #keepTime({ timezone }: Message): Message {
    const { success, data } = Timezone.safeParse(timezone);
    if (!success) return { type: 'error', error: 'Invalid value for timezone' };
    this.#program.keepTime(data);
    this.#options.onRecordChange();
    return { type: 'success' };
  }

  #report(change: DeviceState, asker: unknown): void {
    if (!this.#isPluggedIn) return;
    for (const link of this.links) link.report(change, asker);
    this.#options.cloudLinks.emit('state', this, change);
  }

  async #startAnew(): Promise<void> {
    await this.unplug();
    await this.plugIn();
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
        this.#program.remember({ firmwareVersion });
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
}

/** A silent device is given up after a while. */
async function answerInTime<T>(answer: Promise<T | null>): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const patience = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), CLOUD_PATIENCE);
  });
  const words = answer.then((given) => given ?? patience);
  const given = await Promise.race([words, patience]).finally(() => clearTimeout(timer));
  if (given === null) throw new Error('The device does not answer');
  return given;
}
