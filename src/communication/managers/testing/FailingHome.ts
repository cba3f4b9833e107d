import { vi } from 'vitest';
import { BaseDeviceClient } from '../../clients/BaseDeviceClient';
import type { DeviceClient } from '../../clients/deviceClient';
import type { Connection, Connections } from '../../connections/connection';
import { useConnectionStore } from '../../connections/connectionStore';
import { createRandom } from './createRandom';
import { PretendHome } from './PretendHome';
import { createRandomEvents } from './randomEvents';
import { repairEverything } from './repairEverything';

/** A change of a lamp's connection. */
interface ConnectionChange {
  /** The new connection, or undefined if the lamp no longer has one. */
  connection: Connection | undefined;
  /** Whether the lamp was connected at home until then, and nothing had reported the end of that link. */
  hadWorkingLinkAtHome: boolean;
  /** Whether this was caused by the end of a link that the lamp no longer used. */
  isCausedByOldLink: boolean;
  isLoggedIn: boolean;
}

/** The mistakes that the app could make when it changes a lamp's connection. */
const mistakes = {
  'connects a lamp while nobody is logged in': ({ connection, isLoggedIn }) =>
    connection?.status !== undefined && !isLoggedIn,
  'shows a lamp as connected without a way to send it commands': ({ connection }) =>
    connection?.status === 'connected' && !connection.client,
  'gives a connection through the cloud an address at home': ({ connection }) =>
    connection?.type === 'cloud' && Boolean(connection.ipAddress),
  'moves a lamp to the cloud while its link at home works': ({ connection, hadWorkingLinkAtHome }) =>
    connection?.type === 'cloud' && hadWorkingLinkAtHome,
  'changes a lamp’s new connection when its old one ends': ({ isCausedByOldLink }) => isCausedByOldLink,
} satisfies Record<string, (change: ConnectionChange) => boolean>;

export type Mistake = keyof typeof mistakes;

const routeOf = (connection: Connection | undefined) =>
  connection ? `${connection.type} ${connection.status}` : 'none';

/** A home in which lamps, the phone, its Wi-Fi and the cloud fail and recover in random order. */
export class FailingHome extends PretendHome {
  /** Everything that has happened, as sentences. */
  history = '';
  /** The history until each mistake that the app has made. */
  readonly #mistakes = new Map<Mistake, string>();

  readonly #random: () => number;
  /** The clients whose lamps have got another connection. */
  readonly #replacedClients = new Set<DeviceClient>();
  readonly #endedClients = new Set<DeviceClient>();
  #isOldLinkEnding = false;
  readonly #stopFollowing: () => void;

  constructor(seed: number) {
    super();
    this.#random = createRandom(seed);
    this.addDevice('lamp');
    this.addDevice('lamp-unknown-to-cloud', { cloudDeviceId: undefined });
    this.addNewerDevice('newer-lamp'); // serves requests, instead of opening a socket to the phone
    const unsubscribe = useConnectionStore.subscribe((now, before) =>
      this.#noteChanges(now.connections, before.connections),
    );
    const restore = this.#followEndsOfLinks();
    this.#stopFollowing = () => {
      unsubscribe();
      restore();
    };
  }

  async letRandomEventsHappen(count: number): Promise<void> {
    const random = this.#random;
    const makeSomethingHappen = createRandomEvents({
      home: this,
      random,
      endOldLinkOf: (localDeviceId) => this.#endOldLinkOf(localDeviceId),
    });
    this.delay = () => (random() < 0.5 ? 0 : random() * 9_000); // of each answer, in milliseconds
    this.start();
    for (let step = 0; step < count; step++) {
      this.history += `${makeSomethingHappen()}\n`;
      await vi.advanceTimersByTimeAsync(random() < 0.5 ? random() * 200 : random() * 8_000);
    }
  }

  /** Repairs the home and the cloud, and waits until the app has noticed. */
  async repairEverything(): Promise<void> {
    repairEverything(this);
    this.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(60_000);
  }

  /** Returns the type and status of every connection, by the lamp's id. */
  routes(): Record<string, string> {
    const { connections } = useConnectionStore.getState();
    return Object.fromEntries(Object.entries(connections).map(([id, one]) => [id, routeOf(one)]));
  }

  /** Returns "never", or the events that led to the first mistake of this kind. */
  whenAppMadeMistake(mistake: Mistake): string {
    return this.#mistakes.get(mistake) ?? 'never';
  }

  override stop(): void {
    this.#stopFollowing();
    super.stop();
  }

  #noteChanges(connections: Connections, connectionsBefore: Connections): void {
    for (const id of Object.keys({ ...connectionsBefore, ...connections })) {
      const [before, connection] = [connectionsBefore[id], connections[id]];
      if (before === connection) continue;
      if (before?.client && before.client !== connection?.client) this.#replacedClients.add(before.client);
      this.history += `  the connection of ${id} is now: ${routeOf(connection)}\n`;
      this.#noteMistakes(id, {
        connection,
        hadWorkingLinkAtHome:
          routeOf(before) === 'local connected' && !this.#endedClients.has(before!.client!),
        isCausedByOldLink: this.#isOldLinkEnding,
        isLoggedIn: this.store.getState().account.accountToken !== '',
      });
    }
  }

  #noteMistakes(localDeviceId: string, change: ConnectionChange): void {
    for (const [mistake, isMade] of Object.entries(mistakes) as [Mistake, (typeof mistakes)[Mistake]][])
      if (isMade(change) && !this.#mistakes.has(mistake))
        this.#mistakes.set(mistake, this.#lastEventsFor(localDeviceId));
  }

  /** Returns the last 20 events that may have affected a lamp, which leaves out those of the other lamps. */
  #lastEventsFor(localDeviceId: string): string {
    const others = [...this.devices.keys()].filter((id) => id !== localDeviceId);
    const isAboutOther = (event: string) => event.split(' ').some((word) => others.includes(word));
    const events = this.history.split('\n').filter((event) => !isAboutOther(event));
    return events.slice(-20).join('\n');
  }

  /** Notes which links have ended. Returns a function that stops this. */
  #followEndsOfLinks(): () => void {
    const noteEnd = (client: BaseDeviceClient, end: () => void) => {
      this.#endedClients.add(client);
      if (!this.#replacedClients.has(client)) return end();
      this.history += `  an old link of ${client.device.localDeviceId} ends\n`;
      const isNested = this.#isOldLinkEnding;
      this.#isOldLinkEnding = true;
      end();
      this.#isOldLinkEnding = isNested;
    };
    const { disconnect } = BaseDeviceClient.prototype;
    const spy = vi.spyOn(BaseDeviceClient.prototype, 'disconnect').mockImplementation(function (
      this: BaseDeviceClient,
      options,
    ) {
      noteEnd(this, () => disconnect.call(this, options));
    });
    return () => spy.mockRestore();
  }

  /** Lets the phone notice the end of a link that has already been replaced by another connection. */
  #endOldLinkOf(localDeviceId: string): void {
    [...this.#replacedClients].findLast(({ device }) => device.localDeviceId === localDeviceId)?.disconnect();
  }
}
