import type { StoreState } from '#/core/store/storeAccess';
import { deeds, savedDeeds } from '../homeDeeds';
import { Chronicle } from './Chronicle';
import type { Choices } from './choices';
import { createFirstHome } from './firstHome';
import { moreDeeds } from './moreDeeds';
import { APART_MS, factsIn, findDifferences, homeInCloud, homeInStore, type SharedHome } from './sharedHome';
import { type Surroundings, startVirtualPhone, type VirtualPhone } from './startVirtualPhone';
import { VirtualCloud } from './VirtualCloud';
import { type Clock, pass, runFor } from './virtualTime';

export const names = ['A', 'B', 'C'];

const FRAME_MS = 16;

/** A home that three phones keep, and a cloud. */
export class VirtualHome implements Surroundings {
  readonly cloud = new VirtualCloud(createFirstHome());
  readonly clocks = new Map<string, Clock>(names.map((name) => [name, { ahead: 0 }]));
  readonly countdowns = new Map<number, number>();
  readonly chronicle = new Chronicle(factsIn(homeInCloud(this.cloud.shared)));
  readonly #phones = new Map<string, VirtualPhone>();
  readonly #faults: string[] = [];
  /** What the phones have stored that are closed. */
  readonly #asleep = new Map<string, StoreState>();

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
    const phone = await startVirtualPhone(name, this, stored);
    this.#phones.set(name, phone);
    return phone;
  }

  putAway(phone: VirtualPhone): void {
    this.chronicle.tell(`${phone.name} is put away`);
    this.#asleep.set(phone.name, phone.close());
  }

  /** What the store goes through within a frame, nobody sees. */
  #watch(phone: VirtualPhone): void {
    let isDrawn = true;
    this.#look(phone);
    phone.subscribeToStore(() => {
      if (!isDrawn) return;
      isDrawn = false;
      setTimeout(() => {
        isDrawn = true;
        this.#look(phone);
      }, FRAME_MS);
    });
  }

  #look({ name, store }: VirtualPhone): void {
    const facts = factsIn(homeInStore(store.getState()));
    runFor(undefined, () => this.chronicle.look(name, facts));
  }

  /** The user of a phone does something, by its name. */
  act(phone: VirtualPhone, deed: string, choices: Choices): void {
    const { chronicle } = this;
    const immediate = deeds[deed] ?? moreDeeds[deed];
    this.#look(phone);
    if (immediate)
      chronicle.watch(phone.name, () => {
        const done = phone.run(() => immediate(phone, choices));
        this.#look(phone);
        if (done instanceof Promise) void done.then((id) => this.#noteTimer(phone, id));
      });
    const [outcome = {}, saved] = phone.run(() => savedDeeds[deed]?.(phone, choices)) ?? [];
    const failures = Object.entries(outcome).map(([thing, value]) =>
      chronicle.expect(phone.name, thing, value),
    );
    const fail = () => {
      for (const tell of failures) tell();
    };
    saved?.then((isSaved) => isSaved || fail(), fail);
  }

  /** Its lamps have taken what the phone's user has ordered of it. */
  #noteTimer(phone: VirtualPhone, id: number): void {
    const { name, runningUntil } = phone.store.getState().timers[id] ?? {};
    const longer = (runningUntil || Number.NaN) - this.countdowns.get(id)!;
    if (Math.abs(longer) > APART_MS)
      this.#faults.push(`${phone.name} says that ${name} runs ${longer} ms longer than it does`);
    this.chronicle.watch(phone.name, () => this.#look(phone));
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
    for (const phone of this.#phones.values()) phone.leaveTimers();
    const asked = this.cloud.requests;
    for (let minute = 0; minute < 10 && this.cloud.requests - asked < 100; minute++) await pass(60_000);
    return this.cloud.requests - asked;
  }

  /** What the cloud has, and then what each phone shows. */
  get versions(): [SharedHome, ...SharedHome[]] {
    const phones = [...this.#phones.values()];
    return [homeInCloud(this.cloud.shared), ...phones.map(({ store }) => homeInStore(store.getState()))];
  }

  findFaults(): string[] {
    const [held, ...shown] = this.versions;
    const wrong = [...this.#phones.values()].flatMap(({ name, run, homeTime }) => {
      const ahead = run(homeTime) - Date.now();
      return Math.abs(ahead) > APART_MS / 2 ? `By ${name}, the home's time is ${ahead} ms ahead` : [];
    });
    return [
      ...this.#faults,
      ...wrong,
      ...this.chronicle.findFaults(factsIn(held)),
      ...names.flatMap((name, index) => findDifferences(name, shown[index]!, held)),
    ];
  }

  end(): void {
    for (const phone of this.#phones.values()) phone.close();
  }
}
