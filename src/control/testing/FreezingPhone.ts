import { vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import type { PretendHome } from '#/communication/managers/testing/PretendHome';
import type { DimmableLamp } from './dimmableLamps';
import { freezePage } from './freezePage';

/** A phone that freezes, and whose network fails at random. Each seed leads to other events. */
export class FreezingPhone {
  readonly lamp: PretendDevice;
  /** Sets the lamp's brightness on this phone. */
  readonly setBrightness: (value: number) => void;
  readonly #home: PretendHome;
  readonly #random: () => number;
  readonly #events: string[] = [];
  readonly #sentAtByBrightness: Record<number, number> = {};
  #lastBrightness = 0;

  constructor(home: PretendHome, { lamp, setBrightness }: DimmableLamp, seed: number) {
    this.#home = home;
    this.lamp = lamp;
    this.setBrightness = setBrightness;
    this.#random = createRandom(seed);
    home.cloud.isEchoing = seed % 2 === 0; // some clouds send a phone its own changes back
  }

  /** All events, for failed tests. */
  get history(): string {
    return this.#events.join('\n');
  }

  /** Returns how long each change took to reach the lamp, in milliseconds. Changes that never arrived are missing. */
  getDelaysOfReceivedChanges(): number[] {
    return this.lamp.receivedChanges.map(
      ({ at, change }) => at - this.#sentAtByBrightness[Number(change.brightness)]!,
    );
  }

  /** Starts the app, and waits until it has connected its lamps. */
  async connect(): Promise<void> {
    this.lamp.state = { brightness: 0 };
    this.#home.start();
    await vi.advanceTimersByTimeAsync(40_000);
  }

  /** Breaks or repairs the network, sets a brightness below 50, and waits for up to 12 seconds. */
  async setBrightnessOverBadNetwork(brightness: number): Promise<void> {
    this.#home.isNetworkDead = this.#random() < 0.6;
    this.#note(`The phone sets ${brightness} over a ${this.#network} network.`);
    this.#sentAtByBrightness[brightness] = Date.now();
    this.#lastBrightness = brightness;
    this.setBrightness(brightness);
    await this.#waitForOneOf([0, 5, 400, 1500, 3500, 12_000]);
  }

  /** Freezes the phone for up to eight hours. At random, another phone changes the lamp in the meantime. */
  async freeze(): Promise<void> {
    const newState = { brightness: 50 + this.#lastBrightness }; // a value that this phone never sets
    const isChangedByOther = this.#random() < 0.7;
    if (isChangedByOther) Object.assign(this.lamp.state, newState);
    if (this.#random() < 0.5) this.#home.isNetworkDead = false;
    const duration = this.#pick([100, 5000, 15_000, 25_000, 600_000, 30_000_000]);
    this.#note(
      `It freezes for ${duration} ms.${isChangedByOther ? ` Another sets ${newState.brightness}.` : ''}`,
    );
    await freezePage(duration);
    this.#note(`It continues with a ${this.#network} network.`);

    // The cloud now reports the other phone's change.
    if (!this.#home.isNetworkDead && isChangedByOther) {
      const deviceState = [{ deviceId: this.lamp.id, state: newState }];
      this.#home.cloud.sendEvent('syncDeviceState', { deviceState });
    }
    await this.#waitForOneOf([0, 300, 5000]);
  }

  async #waitForOneOf(times: number[]): Promise<void> {
    await vi.advanceTimersByTimeAsync(this.#pick(times));
  }

  get #network(): string {
    return this.#home.isNetworkDead ? 'dead' : 'working';
  }

  #note(event: string): void {
    this.#events.push(`${new Date().toISOString()} ${event}`);
  }

  #pick(times: number[]): number {
    return times[Math.floor(this.#random() * times.length)]!;
  }
}
