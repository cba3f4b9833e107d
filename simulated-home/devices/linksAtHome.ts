import type { DeviceState, RestRequest } from '../cloud/deviceLinks.ts';
import { Faults } from '../server/faults.ts';
import type { Journal } from '../server/journal.ts';

/** One of the device's ways to talk to phones. */
export interface PhoneLink {
  plugIn(): Promise<void>;
  unplug(): Promise<void>;
  /** Tells the phones at the other end of a change; the one that asked for it gets its answer instead. */
  report(change: DeviceState, asker: unknown): void;
  /** Carries out a request that the cloud passes on. */
  rest?(request: RestRequest): Promise<{ status: number; body: unknown }>;
}

/** A device's links to the phones at home. They can fail while its line to the cloud stands. */
export class LinksAtHome {
  readonly faults: Faults;
  readonly journal: Journal;
  #links: readonly PhoneLink[];
  #isPluggedIn = false;

  constructor(device: { links: readonly PhoneLink[]; faults: Faults; journal: Journal }) {
    this.#links = device.links;
    this.faults = new Faults(device.faults);
    this.journal = device.journal;
  }

  get connected(): boolean {
    return this.#isPluggedIn;
  }

  async plugIn(): Promise<void> {
    if (this.#isPluggedIn) return;
    this.#isPluggedIn = true;
    for (const link of this.#links) await link.plugIn();
  }

  async unplug(): Promise<void> {
    if (!this.#isPluggedIn) return;
    this.#isPluggedIn = false;
    for (const link of this.#links) await link.unplug();
  }
}
