import { vi } from 'vitest';
import { useConnectionStore } from '../../connections/connectionStore';
import { createRandom } from './createRandom';
import type { PretendDevice } from './PretendDevice';
import { PretendHome } from './PretendHome';
import { repairEverything } from './repairEverything';

/** A home with many devices in several rooms. `npm run bench` tests the same over real sockets (`endurance.ts`). */
export class LargeHome extends PretendHome {
  readonly #rooms = new Map<string, PretendDevice[]>();
  readonly #random: () => number;
  /** What has happened to the devices, as sentences. */
  readonly #history: { device: PretendDevice; event: string }[] = [];
  #timersBeforeFailures = 0;

  /** Each seed stands for other random failures, which can be repeated. */
  constructor({ seed }: { seed: number }) {
    super();
    this.#random = createRandom(seed);
  }

  /** Older devices open a socket to the phone. Newer ones serve requests. */
  addRoom(room: string, { older, newer }: { older: number; newer: number }): void {
    const nextId = () => `device-${1000 + this.devices.size}`;
    this.#rooms.set(room, [
      ...Array.from({ length: older }, () => this.addDevice(nextId())),
      ...Array.from({ length: newer }, () => this.addNewerDevice(nextId())),
    ]);
  }

  /** Starts the app, and connects all devices at home. */
  async startAndConnectAll(): Promise<void> {
    this.start();
    await vi.advanceTimersByTimeAsync(30_000);
    for (const room of this.#rooms.keys())
      if (this.routeToAll(room) !== 'local connected') throw new Error(this.routeToAll(room));
    this.#timersBeforeFailures = vi.getTimerCount();
  }

  /** Returns how many more timers are running than before the failures. */
  countAddedTimers(): number {
    return vi.getTimerCount() - this.#timersBeforeFailures;
  }

  /** In each second, one device fails or recovers, or the phone leaves the Wi-Fi or comes back. */
  async failAtRandom({ minutes }: { minutes: number }): Promise<void> {
    const seconds = minutes * 60;
    this.delay = () => this.#random() * 300; // of each answer, in milliseconds
    const devices = [...this.devices.values()];
    for (let second = 0; second < seconds; second++) {
      const device = devices[Math.floor(this.#random() * devices.length)]!;
      this.#history.push({ device, event: `${second} s: ${this.#breakOrRepair(device, this.#random())}` });
      // The app only notices a silent device when the cloud reports something about it.
      if (!device.answersAtHome) this.cloud.reportConnection(device);
      await vi.advanceTimersByTimeAsync(1_000);
    }
  }

  /** Chooses what happens by a random number from 0 to 1. Returns it as a sentence. */
  #breakOrRepair(device: PretendDevice, choice: number): string {
    if (choice < 0.5) {
      device.isOn ? this.unplug(device) : this.plugIn(device);
      return device.isOn ? 'gets power' : 'loses its power';
    }
    if (choice < 0.8) {
      device.answersAtHome = !device.answersAtHome;
      return device.answersAtHome ? 'answers at home again' : 'stops answering at home';
    }
    if (choice < 0.99) {
      device.isServing = !device.isServing;
      return device.isServing ? 'starts its server' : 'stops its server';
    }
    this.isAtHome ? this.leaveWifi() : this.joinWifi('Home');
    return this.isAtHome ? 'the phone comes home' : 'the phone leaves the Wi-Fi';
  }

  repairEverything(): void {
    repairEverything(this);
  }

  /** Leaves a room's devices connected only to the cloud. */
  stopAnsweringAtHome(room: string): void {
    for (const device of this.#devicesIn(room)) {
      if (device.connectsToPhone) device.answersAtHome = false;
      else device.isServing = false;
    }
  }

  cutPower(room: string): void {
    for (const device of this.#devicesIn(room)) this.unplug(device);
  }

  /** Lets the user open the app again, and waits until the app has found out how it can reach each device. */
  async reopenApp(): Promise<void> {
    useConnectionStore.getState().fetchState();
    await vi.advanceTimersByTimeAsync(90_000);
  }

  /**
   * Returns the route over which the app reaches all devices of a room, such as "local connected". If there are several
   * routes, returns each with the history of one of its devices.
   */
  routeToAll(room: string): string {
    const examples = new Map(this.#devicesIn(room).map((device) => [this.routeTo(device), device]));
    const [route, ...others] = examples.keys();
    if (route && others.length === 0) return route;
    return [...examples].map(([other, device]) => `${other}: ${this.#historyOf(device)}`).join('\n\n');
  }

  #devicesIn(room: string): PretendDevice[] {
    return this.#rooms.get(room)!;
  }

  #historyOf(device: PretendDevice): string {
    const events = this.#history.filter((one) => one.device === device).map(({ event }) => event);
    return [device.id, ...events].join('\n');
  }
}
