import type { StoreState } from '#/core/store/storeAccess';
import { factsOf } from '../Ledger';
import { listsInStore, tidyHome, type WholeHome } from '../tidyHome';
import { Chronicle } from './Chronicle';
import { createChoices } from './choices';
import { deeds } from './deeds';
import { createFirstHome } from './firstHome';
import { startVirtualPhone, type VirtualPhone } from './startVirtualPhone';
import { troubles } from './troubles';
import { VirtualCloud } from './VirtualCloud';
import { pass, runFor } from './virtualTime';

const names = ['A', 'B', 'C'];

/** Three phones that keep one home, while this and that goes wrong. */
export class VirtualHome {
  readonly choices: ReturnType<typeof createChoices>;
  readonly cloud = new VirtualCloud(createFirstHome());
  readonly chronicle = new Chronicle(factsOf(this.inCloud));
  readonly #phones = new Map<string, VirtualPhone>();
  /** What the phones have stored that are closed. */
  readonly #asleep = new Map<string, StoreState>();

  constructor(seed: number) {
    this.choices = createChoices(7919 * seed + 5);
  }

  get inCloud(): WholeHome {
    const { settings, effects } = this.cloud.shared;
    const { configuration: _, ...lists } = settings;
    return tidyHome({ ...lists, effects });
  }

  async start(): Promise<void> {
    for (const name of names) this.#phones.set(name, await startVirtualPhone(name, this.cloud));
    await pass(8000);
    for (const phone of this.#phones.values()) this.#watch(phone);
  }

  async open(name: string): Promise<VirtualPhone> {
    const stored = this.#asleep.get(name);
    if (!stored) return this.#phones.get(name)!;
    this.chronicle.tell(`${name} wakes`);
    this.#asleep.delete(name);
    const phone = await startVirtualPhone(name, this.cloud, { stored });
    this.#phones.set(name, phone);
    this.#watch(phone);
    if (this.choices.chance(0.7)) await pass(1500);
    return phone;
  }

  putAway(phone: VirtualPhone): void {
    this.chronicle.tell(`${phone.name} is put away`);
    this.#asleep.set(phone.name, phone.close());
  }

  #watch({ name, app }: VirtualPhone): void {
    const look = () => {
      const facts = factsOf(tidyHome(listsInStore(app.getState())));
      runFor(undefined, () => this.chronicle.look(name, facts));
    };
    look();
    app.subscribeToStore(look);
  }

  /** Somebody takes his phone and does something. */
  async live(active: readonly string[]): Promise<void> {
    const { choices, cloud, chronicle } = this;
    const phone = await this.open(choices.pick(names)!);
    if (!cloud.isRefusing(phone.name)) cloud.setMood(phone.name, undefined);
    for (const name of active) troubles[name]!.meet?.(phone, this);
    const deed = choices.pick(Object.values(deeds))!;
    chronicle.watch(phone.name, () => phone.run(() => deed(phone.app, choices)));
    for (const name of active) await troubles[name]!.end?.(phone, this);
    await pass(choices.pick([100, 400, 1000, 2500, 6000, 30_000])!);
  }

  /** Everybody is there and nothing goes wrong any more. Answers how much the cloud was asked once all was quiet. */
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
    const held = this.inCloud;
    const faults = this.chronicle.findFaults(factsOf(held));
    for (const [name, { app }] of this.#phones) {
      const shown = tidyHome(listsInStore(app.getState()));
      for (const [kind, list] of Object.entries(held)) {
        const [own, cloud] = [shown[kind as keyof WholeHome], list].map((each) => JSON.stringify(each));
        if (own !== cloud) faults.push(`${name} shows ${kind} ${own}, and the cloud has ${cloud}`);
      }
    }
    return faults;
  }

  end(): void {
    for (const phone of this.#phones.values()) phone.close();
  }
}
