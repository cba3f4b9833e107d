import { sameData } from '#/core/sameData';
import type { StoreState } from '#/core/store/storeAccess';
import { deeds, savedDeeds } from '../homeDeeds';
import { factsOf } from '../Ledger';
import { type Kind, listsInStore, tidyHome } from '../tidyHome';
import { Chronicle } from './Chronicle';
import type { Choices } from './choices';
import { createFirstHome } from './firstHome';
import { moreDeeds } from './moreDeeds';
import { startVirtualPhone, type VirtualPhone } from './startVirtualPhone';
import { VirtualCloud } from './VirtualCloud';
import { type Clock, pass, runFor } from './virtualTime';

export const names = ['A', 'B', 'C'];

type Lists = Record<Kind, object>;

/** The ids of each list as it is shown. Schedules always go by their numbers. */
const orderOf = ({ routines: _, timers: __, ...lists }: Lists) =>
  Object.fromEntries(
    Object.entries(lists).map(([kind, list]) => [
      kind,
      Object.values(list).map(({ id, localDeviceId }: Record<string, unknown>) => id ?? localDeviceId),
    ]),
  );

/** A home that three phones keep, and a cloud. */
export class VirtualHome {
  readonly cloud = new VirtualCloud(createFirstHome());
  readonly clocks = new Map<string, Clock>(names.map((name) => [name, { ahead: 0 }]));
  readonly chronicle = new Chronicle(factsOf(tidyHome(this.#inCloud)));
  readonly #phones = new Map<string, VirtualPhone>();
  /** What the phones have stored that are closed. */
  readonly #asleep = new Map<string, StoreState>();

  get #inCloud(): Lists {
    const { settings, effects } = this.cloud.shared;
    const { configuration: _, ...lists } = settings;
    return { ...lists, effects };
  }

  async start(): Promise<void> {
    for (const name of names) await this.#startPhone(name);
    await pass(8000);
    for (const phone of this.#phones.values()) this.#watch(phone);
  }

  /** The phone, which somebody has taken into his hand. */
  async open(name: string): Promise<VirtualPhone> {
    const stored = this.#asleep.get(name);
    if (!stored) return this.#phones.get(name)!;
    this.chronicle.tell(`${name} wakes`);
    this.#asleep.delete(name);
    const phone = await this.#startPhone(name, stored);
    this.#watch(phone);
    return phone;
  }

  async #startPhone(name: string, stored?: StoreState): Promise<VirtualPhone> {
    const phone = await startVirtualPhone(name, this.cloud, this.clocks.get(name)!, stored);
    this.#phones.set(name, phone);
    return phone;
  }

  putAway(phone: VirtualPhone): void {
    this.chronicle.tell(`${phone.name} is put away`);
    this.#asleep.set(phone.name, phone.close());
  }

  #watch({ name, store, subscribeToStore }: VirtualPhone): void {
    const look = () => {
      const facts = factsOf(tidyHome(listsInStore(store.getState())));
      runFor(undefined, () => this.chronicle.look(name, facts));
    };
    look();
    subscribeToStore(look);
  }

  /** The user of a phone does something, by its name. */
  act(phone: VirtualPhone, deed: string, choices: Choices): void {
    const { chronicle } = this;
    const immediate = deeds[deed] ?? moreDeeds[deed];
    if (immediate) chronicle.watch(phone.name, () => phone.run(() => immediate(phone, choices)));
    const [outcome = {}, saved] = phone.run(() => savedDeeds[deed]?.(phone, choices)) ?? [];
    for (const [thing, value] of Object.entries(outcome)) chronicle.expect(phone.name, thing, value);
    saved?.catch(() => chronicle.tell(`${phone.name} hears that it failed`));
  }

  /** Everybody is there, and nothing goes wrong any more. Answers how much the cloud is asked once all is quiet. */
  async settle(): Promise<number> {
    for (const name of names) await this.open(name);
    await pass(60_000);
    for (const phone of this.#phones.values()) {
      this.cloud.setMood(phone.name, undefined);
      phone.reconnect();
    }
    await pass(90_000);
    const asked = this.cloud.requests;
    await pass(600_000);
    return this.cloud.requests - asked;
  }

  findFaults(): string[] {
    const held = tidyHome(this.#inCloud);
    const faults = this.chronicle.findFaults(factsOf(held));
    for (const [name, { store }] of this.#phones) {
      const lists = listsInStore(store.getState());
      const shown = tidyHome(lists);
      for (const kind of Object.keys(held) as Kind[]) {
        const lacking = (one: object[], other: object[]) =>
          one.filter((record) => !other.some((each) => sameData(record, each)));
        const [surplus, missing] = [lacking(shown[kind], held[kind]), lacking(held[kind], shown[kind])];
        if (surplus.length + missing.length > 0)
          faults.push(`${name} has ${JSON.stringify(surplus)}, and the cloud ${JSON.stringify(missing)}`);
      }
      const [own, others] = [orderOf(lists), orderOf(this.#inCloud)];
      if (faults.length === 0 && !sameData(own, others))
        faults.push(`${name} has the order ${JSON.stringify(own)}, and the cloud ${JSON.stringify(others)}`);
    }
    return faults;
  }

  end(): void {
    for (const phone of this.#phones.values()) phone.close();
  }
}
