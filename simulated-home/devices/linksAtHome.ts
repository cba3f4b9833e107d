import { Faults } from '../steering/faults.ts';
import type { Journal } from '../steering/journal.ts';
import type { PhoneLink } from './simulatedDevice.ts';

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
