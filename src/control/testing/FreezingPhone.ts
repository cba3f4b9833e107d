import { vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import type { PretendDevice } from '#/communication/managers/testing/PretendDevice';
import type { PretendHome } from '#/communication/managers/testing/PretendHome';
import { freezePage } from './freezePage';

interface Situation {
  home: PretendHome;
  lamp: PretendDevice;
  /** Sets the lamp's brightness on this phone. */
  setBrightness(value: number): void;
  /** Each seed leads to other events. */
  seed: number;
}

/** A phone that freezes, and whose network fails at random. */
export class FreezingPhone {
  readonly #situation: Situation;
  readonly #random: () => number;
  readonly #events: string[] = [];
  readonly #sentAtByBrightness: Record<number, number> = {};

  constructor(situation: Situation) {
    this.#situation = situation;
    this.#random = createRandom(situation.seed);
    situation.home.cloud.isEchoing = situation.seed % 2 === 0; // some clouds send a phone its own changes back
  }

  /** All events, for failed tests. */
  get history(): string {
    return this.#events.join('\n');
  }

  /** Returns how long each change took to reach the lamp, in milliseconds. Changes that never arrived are missing. */
  getDelays(): number[] {
    return this.#situation.lamp.receivedChanges.map(
      ({ at, change }) => at - this.#sentAtByBrightness[Number(change.brightness)]!,
    );
  }

  breakOrRepairNetwork(): void {
    this.#situation.home.isNetworkDead = this.#random() < 0.6;
  }

  setBrightness(brightness: number): void {
    this.#note(`The phone sets ${brightness} over a ${this.#network} network.`);
    this.#sentAtByBrightness[brightness] = Date.now();
    this.#situation.setBrightness(brightness);
  }

  /** Freezes the phone for one of these times, in milliseconds. At random, another phone sets the lamp to `otherBrightness` in the meantime. */
  async freezeForOneOf(times: number[], { otherPhoneMaySet: otherBrightness }: { otherPhoneMaySet: number }) {
    const { home, lamp } = this.#situation;
    const newState = { brightness: otherBrightness };
    const isChangedByOther = this.#random() < 0.7;
    if (isChangedByOther) Object.assign(lamp.state, newState);
    if (this.#random() < 0.5) home.isNetworkDead = false;
    const duration = this.#pick(times);
    this.#note(
      `It freezes for ${duration} ms.${isChangedByOther ? ` Another sets ${otherBrightness}.` : ''}`,
    );
    await freezePage(duration);
    this.#note(`It continues with a ${this.#network} network.`);

    // The cloud now reports the other phone's change.
    if (!home.isNetworkDead && isChangedByOther)
      home.cloud.sendEvent('syncDeviceState', { deviceState: [{ deviceId: lamp.id, state: newState }] });
  }

  async waitForOneOf(times: number[]): Promise<void> {
    await vi.advanceTimersByTimeAsync(this.#pick(times));
  }

  get #network(): string {
    return this.#situation.home.isNetworkDead ? 'dead' : 'working';
  }

  #note(event: string): void {
    this.#events.push(`${new Date().toISOString()} ${event}`);
  }

  #pick(times: number[]): number {
    return times[Math.floor(this.#random() * times.length)]!;
  }
}
