import type { DeviceLinks, DeviceState, LinkedDevice, RestRequest } from '../cloud/deviceLinks.ts';
import type { DeviceRecord } from '../householdRecords.ts';
import { Faults } from '../server/faults.ts';
import { Journal } from '../server/journal.ts';
import type { WifiNetworks } from '../wireless/wifiNetworks.ts';
import { DeviceProgram, type DeviceProgramOptions, type Message } from './deviceProgram.ts';
import { fetchFirmware } from './fetchFirmware.ts';
import { LinksAtHome, type PhoneLink } from './linksAtHome.ts';
import type { StoredSlot } from './routineSlots.ts';
import type { ProvisioningData } from './setUp/ownerlessDevice.ts';
import { Timezone } from './setUp/provisioningFields.ts';
import { SetUpMode } from './setUp/setUpMode.ts';

export interface SimulatedDeviceOptions extends Omit<DeviceProgramOptions, 'onChange'> {
  address: string;
  wifiNetworks: WifiNetworks;
  cloudLinks: DeviceLinks;
  cloudCertificate: string;
  /** Called when a setup or a new time zone has changed the device's record. */
  onRecordChange: () => void;
}

/** How long the cloud waits for a device's answer. */
const ANSWER_TIMEOUT_MS = 5000;

/** How long a device stays connected before it restarts, so that its last answer is still sent. */
const RESTART_DELAY_MS = 100;

const RESTART_DURATION_MS = 1000;

export class SimulatedDevice implements LinkedDevice {
  readonly deviceId: string;
  readonly productId: string;
  readonly name: string;
  address: string;
  readonly record: DeviceRecord;
  readonly journal = new Journal();
  readonly faults = new Faults();
  readonly links: PhoneLink[] = [];
  /** Addresses of the phones that have proved that they know the device's keys. */
  readonly phones = new Set<string>();
  /** The colour that the device shows while it follows the music. It isn't part of the reported state. */
  musicColor: string | null = null;
  readonly atHome = new LinksAtHome(this);
  readonly setUp: SetUpMode;
  #options: SimulatedDeviceOptions;
  #program: DeviceProgram;
  #isPluggedIn = false;
  #restartTimer: NodeJS.Timeout | undefined;

  constructor(options: SimulatedDeviceOptions) {
    const { record, address, wifiNetworks } = options;
    this.#options = options;
    this.record = record;
    this.deviceId = record.localDeviceId;
    this.productId = record.productId;
    this.name = record.name;
    this.address = address;
    this.#program = new DeviceProgram({
      ...options,
      onChange: (change, requester) => this.#report(change, requester),
    });
    this.setUp = new SetUpMode(this, wifiNetworks);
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

  get slots(): readonly StoredSlot[] {
    return this.#program.memory.slots;
  }

  /** Whether the device is on the home network, and so also connected to the cloud. */
  get connected(): boolean {
    return this.#isPluggedIn;
  }

  /** The device's answer to a request for its system information. */
  get info(): Message {
    return {
      device_id: this.deviceId,
      product_id: this.productId,
      app_ver: this.firmwareVersion,
      hw_version: this.record.hardwareRevision,
      local: { ip_address: this.address },
    };
  }

  /** The signal strength of the device's own Wi-Fi network, in dBm. */
  get level(): number {
    return this.#program.memory.level ?? -55;
  }

  async plugIn(): Promise<void> {
    if (this.#isPluggedIn) return;
    if (!this.#program.memory.isSetUp) {
      if (!this.setUp.isOpen)
        this.#options.log(`${this.name}: ready to be set up, appears as ${this.hostName}`);
      return this.setUp.open();
    }
    this.#isPluggedIn = true;
    await this.atHome.plugIn();
    this.#options.cloudLinks.emit('connected', this, true);
    this.#program.logState();
  }

  async unplug(): Promise<void> {
    clearTimeout(this.#restartTimer);
    await this.setUp.close();
    if (!this.#isPluggedIn) return;
    this.#isPluggedIn = false;
    await this.atHome.unplug();
    this.#options.cloudLinks.emit('connected', this, false);
    this.#options.log(`${this.name}: not on the network`);
    this.#program.forgetLoggedState();
  }

  /** Gives the device another IP address, as a router can do. */
  async move(address: string): Promise<void> {
    const isAtHome = this.atHome.connected;
    await this.atHome.unplug();
    this.address = address;
    if (isAtHome) await this.atHome.plugIn();
  }

  async close(): Promise<void> {
    clearTimeout(this.#restartTimer);
    this.#program.close();
    this.faults.thaw();
    this.atHome.faults.thaw();
    this.#isPluggedIn = false;
    await this.setUp.close();
    await this.atHome.unplug();
  }

  /** Resets the device, so that it waits to be set up by a new owner. */
  async reset(): Promise<void> {
    this.#program.reset();
    await this.#reconnect();
  }

  /** Stores the data of the new owner, who has just set up the device. */
  adopt({ ssid, aesKey, accessToken, timezone }: ProvisioningData): void {
    Object.assign(this.record, { ssid, aesKey, accessToken, onboardingComplete: true });
    this.#program.setTimezone(timezone);
    this.#program.updateMemory({ isSetUp: true });
    this.#options.onRecordChange();
  }

  /** Handles a message from a phone or the cloud. Resolves to null if a simulated fault prevents the answer. */
  async receive(message: Message, via: string, requester?: unknown): Promise<Message | null> {
    const what = String(message.type);
    this.journal.add({ via, what, body: message });
    const fault = await (via === 'cloud' ? this.faults : this.atHome.faults).applyTo(what);
    if (fault?.silent) return null;
    if (fault?.body !== undefined || fault?.status !== undefined) {
      return (fault.body as Message) ?? { type: 'error', error: `Failure ${fault.status}` };
    }
    return this.#answer(message, requester);
  }

  /** Changes the state as if something happened to the device, such as a press on its switch or dirt in the brush. */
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

  #answer(message: Message, requester: unknown): Message | Promise<Message> {
    switch (message.type) {
      case 'request':
        return this.#program.answerRequest(message, requester);
      case 'routine':
        return this.#program.answerRoutine(message);
      case 'ping':
        return { type: 'pong' };
      case 'info':
        return { type: 'info', ...this.info };
      case 'geo':
        return this.#setTimezone(message);
      case 'fw_update':
        return this.#installFirmware(message);
      case 'factory_reset':
        this.#program.reset();
        this.#restartTimer = setTimeout(() => this.#reconnect(), RESTART_DELAY_MS);
        return { type: 'success' };
      default:
        return { type: 'error', error: `Unknown command ${message.type}` };
    }
  }

  #setTimezone({ timezone }: Message): Message {
    const { success, data } = Timezone.safeParse(timezone);
    if (!success) return { type: 'error', error: 'Invalid value for timezone' };
    this.#program.setTimezone(data);
    this.#options.onRecordChange();
    return { type: 'success' };
  }

  #report(change: DeviceState, requester: unknown): void {
    if (!this.#isPluggedIn) return;
    for (const link of this.links) link.report(change, requester);
    this.#options.cloudLinks.emit('state', this, change);
  }

  async #reconnect(): Promise<void> {
    await this.unplug();
    await this.plugIn();
  }

  /** Downloads and installs new firmware, confirms this, and then restarts the device. */
  async #installFirmware({ url }: Message): Promise<Message> {
    const { cloudCertificate, cloudLinks, log } = this.#options;
    try {
      const link = new URL(String(url));
      log(`${this.name}: downloading new firmware from ${link.host}`);
      const firmwareVersion = await fetchFirmware(this, link, cloudCertificate);
      if (!this.#isPluggedIn) throw new Error('The plug was pulled');
      this.#restartTimer = setTimeout(async () => {
        await this.unplug();
        this.#program.updateMemory({ firmwareVersion });
        this.#restartTimer = setTimeout(async () => {
          await this.plugIn();
          log(`${this.name}: restarted with firmware ${firmwareVersion}`);
          cloudLinks.emit('state', this, { fwversion: firmwareVersion });
        }, RESTART_DURATION_MS);
      }, RESTART_DELAY_MS);
      return { type: 'success' };
    } catch (error) {
      log(`${this.name}: firmware update failed. ${(error as Error).message}`);
      return { type: 'error', error: (error as Error).message };
    }
  }
}

/** Rejects if the device doesn't answer in time. */
async function answerInTime<T>(answer: Promise<T | null>): Promise<T> {
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), ANSWER_TIMEOUT_MS);
  });
  const answerOrTimeout = answer.then((received) => received ?? timeout);
  const result = await Promise.race([answerOrTimeout, timeout]).finally(() => clearTimeout(timer));
  if (result === null) throw new Error('The device does not answer');
  return result;
}
