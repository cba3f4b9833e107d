import type { StoreState } from '#/core/store/storeAccess';
import { MUSIC_SYNC_DEFAULT_NETWORK_PORT } from '#/devices/effects/musicSyncSlice';
import { type Kind, listsInStore } from '../normalizeHome';
import { createFirstHome } from './firstHome';
import { type SharedParts, startVirtualPhone, type VirtualPhone } from './startVirtualPhone';
import { type Shared, VirtualCloud } from './VirtualCloud';
import { type Clock, passTime } from './virtualTime';

/** The names of the users, each of whom has a phone. */
export const userNames = ['Alice', 'Bob', 'Carol'] as const;

/** A cloud, and three phones that share a home. */
export class VirtualHome implements SharedParts {
  readonly cloud = new VirtualCloud(createFirstHome());
  readonly clocks = new Map<string, Clock>(userNames.map((name) => [name, { ahead: 0 }]));
  readonly countdowns = new Map<number, number>();
  readonly #phones = new Map<string, VirtualPhone>();
  /** The stored state of each closed phone. */
  readonly #closed = new Map<string, StoreState>();

  get phones(): VirtualPhone[] {
    return [...this.#phones.values()];
  }

  async start(): Promise<void> {
    for (const name of userNames) this.#phones.set(name, await startVirtualPhone(name, this));
    await passTime(8000);
  }

  getPhone(user: string): VirtualPhone {
    return this.#phones.get(user)!;
  }

  /** Returns the phone. If its app was closed, it is opened again. */
  async open(name: string): Promise<VirtualPhone> {
    const stored = this.#closed.get(name);
    if (!stored) return this.getPhone(name);
    this.#closed.delete(name);
    const phone = await startVirtualPhone(name, this, stored);
    this.#phones.set(name, phone);
    return phone;
  }

  closeApp(phone: VirtualPhone): void {
    this.#closed.set(phone.name, phone.close());
  }

  /**
   * Opens all phones, ends all troubles, and waits until everything has been synced. Returns how many requests the
   * phones still send after that.
   */
  async settle(): Promise<number> {
    for (const name of userNames) await this.open(name);
    await passTime(60_000);
    for (const phone of this.phones) {
      this.cloud.setConditions(phone.name, undefined);
      phone.openChannel();
    }
    await passTime(90_000);
    for (const phone of this.phones) phone.closeTimersPage();
    const requestsBefore = this.cloud.requests;
    for (let minute = 0; minute < 10 && this.cloud.requests - requestsBefore < 100; minute++)
      await passTime(60_000);
    return this.cloud.requests - requestsBefore;
  }

  /** The home as the cloud has it, and then as each phone shows it. */
  get versions(): [SharedHome, ...SharedHome[]] {
    return [homeInCloud(this.cloud.shared), ...this.phones.map(({ store }) => homeInStore(store.getState()))];
  }

  end(): void {
    for (const phone of this.phones) phone.close();
  }
}

/** Everything that phones share. Two of the app's own settings are included as a sample. */
export type SharedHome = Record<Kind | 'settings', object>;

const settingsWith = (port: unknown, isAlexaLinked: unknown) => ({
  settings: [{ id: 'app', port, isAlexaLinked }],
});

export const homeInStore = (state: StoreState): SharedHome => ({
  ...listsInStore(state),
  ...settingsWith(state.musicSync.network.broadcastPort, state.app.isAlexaLinked),
});

export function homeInCloud({ settings, effects }: Shared): SharedHome {
  const { configuration, ...lists } = settings;
  const { broadcastPort = MUSIC_SYNC_DEFAULT_NETWORK_PORT } = (configuration.music ?? {}) as Record<
    string,
    unknown
  >;
  return { ...lists, effects, ...settingsWith(broadcastPort, configuration.isAlexaLinked ?? false) };
}
