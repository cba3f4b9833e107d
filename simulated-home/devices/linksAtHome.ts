import type { DeviceState, RestRequest } from '../cloud/deviceLinks.ts';
import { Faults } from '../server/faults.ts';
import type { Journal } from '../server/journal.ts';

/** A way for a device to communicate with phones. */
export interface PhoneLink {
  plugIn(): Promise<void>;
  unplug(): Promise<void>;
  /** Reports a change to the connected phones, except for the one that requested it, which gets an answer instead. */
  report(change: DeviceState, requester: unknown): void;
  /** Handles a REST request that the cloud passes on. */
  rest?(request: RestRequest): Promise<{ status: number; body: unknown }>;
}

/** A device's links to phones in the home network. They can fail while the connection to the cloud still works. */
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
