import type { StoreState } from '#/core/store/storeAccess';
import { cloudActions, userActions } from '../userActions';
import type { Choices } from './choices';
import { createFirstHome } from './firstHome';
import { HomeHistory } from './HomeHistory';
import { moreUserActions } from './moreUserActions';
import {
  factsIn,
  findDifferences,
  homeInCloud,
  homeInStore,
  MAX_TIME_DIFFERENCE_MS,
  type SharedHome,
} from './sharedHome';
import { type SharedParts, startVirtualPhone, type VirtualPhone } from './startVirtualPhone';
import { VirtualCloud } from './VirtualCloud';
import { type Clock, passTime, runAs } from './virtualTime';

/** The names of the users, each of whom has a phone. */
export const userNames = ['Alice', 'Bob', 'Carol'] as const;

const FRAME_MS = 16;

/** A cloud, and three phones that share a home. */
export class VirtualHome implements SharedParts {
  readonly cloud = new VirtualCloud(createFirstHome());
  readonly clocks = new Map<string, Clock>(userNames.map((name) => [name, { ahead: 0 }]));
  readonly countdowns = new Map<number, number>();
  readonly history = new HomeHistory(factsIn(homeInCloud(this.cloud.shared)));
  readonly #phones = new Map<string, VirtualPhone>();
  readonly #faults: string[] = [];
  /** The stored state of each closed phone. */
  readonly #closed = new Map<string, StoreState>();

  async start(): Promise<void> {
    for (const name of userNames) await this.#startPhone(name);
    await passTime(8000);
    for (const phone of this.#phones.values()) this.#watch(phone);
  }

  getPhone(user: string): VirtualPhone {
    return this.#phones.get(user)!;
  }

  /** Returns the phone. If its app was closed, it is opened again. */
  async open(name: string): Promise<VirtualPhone> {
    const stored = this.#closed.get(name);
    if (!stored) return this.getPhone(name);
    this.history.addToLog(`${name} opens the app`);
    this.#closed.delete(name);
    const phone = await this.#startPhone(name, stored);
    this.#watch(phone);
    return phone;
  }

  async #startPhone(name: string, stored?: StoreState): Promise<VirtualPhone> {
    const phone = await startVirtualPhone(name, this, stored);
    this.#phones.set(name, phone);
    return phone;
  }

  closeApp(phone: VirtualPhone): void {
    this.history.addToLog(`${phone.name} closes the app`);
    this.#closed.set(phone.name, phone.close());
  }

  /** Records what a phone shows, at most once per frame. Users don't see how the store changes in between. */
  #watch(phone: VirtualPhone): void {
    let isDrawn = true;
    this.#recordView(phone);
    phone.subscribeToStore(() => {
      if (!isDrawn) return;
      isDrawn = false;
      setTimeout(() => {
        isDrawn = true;
        this.#recordView(phone);
      }, FRAME_MS);
    });
  }

  #recordView({ name, store }: VirtualPhone): void {
    const facts = factsIn(homeInStore(store.getState()));
    runAs(undefined, () => this.history.recordView(name, facts));
  }

  /** Performs an action as the phone's user would. */
  act(phone: VirtualPhone, action: string, choices: Choices): void {
    const { history } = this;
    const immediate = userActions[action] ?? moreUserActions[action];
    this.#recordView(phone);
    if (immediate)
      history.runAsUser(phone.name, () => {
        const done = phone.run(() => immediate(phone, choices));
        this.#recordView(phone);
        if (done instanceof Promise) void done.then((id) => this.#noteTimer(phone, id));
      });
    const pending = phone.run(() => cloudActions[action]?.(phone, choices));
    if (!pending) return;
    const failureReporters = Object.entries(pending.outcome).map(([field, value]) =>
      history.expectChange(phone.name, field, value),
    );
    const fail = () => {
      for (const reportFailure of failureReporters) reportFailure();
    };
    pending.saved.then((isSaved) => isSaved || fail(), fail);
  }

  /** Called once the lamps have started or stopped a timer for the phone's user. */
  #noteTimer(phone: VirtualPhone, id: number): void {
    const { name, runningUntil } = phone.store.getState().timers[id] ?? {};
    const longer = (runningUntil || Number.NaN) - this.countdowns.get(id)!;
    if (Math.abs(longer) > MAX_TIME_DIFFERENCE_MS)
      this.#faults.push(`${phone.name} shows the end of ${name} ${longer} ms too late`);
    this.history.runAsUser(phone.name, () => this.#recordView(phone));
  }

  /**
   * Opens all phones, ends all troubles, and waits until everything has been synced. Returns how many requests the
   * phones still send after that.
   */
  async settle(): Promise<number> {
    for (const name of userNames) await this.open(name);
    await passTime(60_000);
    for (const phone of this.#phones.values()) {
      this.cloud.setConditions(phone.name, undefined);
      phone.reconnect();
    }
    await passTime(90_000);
    for (const phone of this.#phones.values()) phone.closeTimersPage();
    const requestsBefore = this.cloud.requests;
    for (let minute = 0; minute < 10 && this.cloud.requests - requestsBefore < 100; minute++)
      await passTime(60_000);
    return this.cloud.requests - requestsBefore;
  }

  /** The home as the cloud has it, and then as each phone shows it. */
  get versions(): [SharedHome, ...SharedHome[]] {
    const phones = [...this.#phones.values()];
    return [homeInCloud(this.cloud.shared), ...phones.map(({ store }) => homeInStore(store.getState()))];
  }

  findFaults(): string[] {
    const [stored, ...shown] = this.versions;
    const wrong = [...this.#phones.values()].flatMap(({ name, run, cloudTime }) => {
      const ahead = run(cloudTime) - Date.now();
      return Math.abs(ahead) > MAX_TIME_DIFFERENCE_MS / 2
        ? `The cloud time of ${name}'s phone is ${ahead} ms ahead`
        : [];
    });
    return [
      ...this.#faults,
      ...wrong,
      ...this.history.findFaults(factsIn(stored)),
      ...userNames.flatMap((name, index) => findDifferences(name, shown[index]!, stored)),
    ];
  }

  end(): void {
    for (const phone of this.#phones.values()) phone.close();
  }
}
