import { setTimeout as sleep } from 'node:timers/promises';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { makeCloudUnreliable } from './cloudTroubles';
import { doRandomAction } from './doRandomAction';
import { factsOf, Ledger } from './Ledger';
import { cloud, type Phone, startPhone, untilSynced } from './phonesOfOneCloud';
import type { Choices } from './userActions';
import { homeInCloud } from './wholeHome';

/** How long it takes until everything in flight has arrived. In the app, that is 15 seconds. */
const SETTLING = 3000;

const USERS = ['Alice', 'Bob', 'Carol'];

const now = () => Date.now() % 1_000_000;

/**
 * Simulates three users who change their home at random. Their phones are closed, go offline and lose their channels,
 * and the cloud is unreliable.
 */
export class RandomUsers {
  /** What happened, to help explain a failed run. Each line begins with the time. */
  readonly log: string[] = [];
  readonly #phones = new Map<string, Phone>();
  readonly #closedPhones = new Map<string, Phone>();
  /** The user whose phone currently reaches its lamps, but not the cloud. */
  #offlineUser: string | undefined;
  #untilOnline: Promise<void> | undefined;
  #ledger!: Ledger;
  #makeCloudReliable = () => {};

  readonly #random: () => number;
  readonly #randomOfCloud: () => number;
  #count = 0;
  readonly #choices: Choices = {
    pick: <T>(list: readonly T[]): T => list[Math.floor(this.#random() * list.length)]!,
    uniqueName: () => `${++this.#count} new`,
    number: () => 1 + (++this.#count % 99),
  };

  constructor(seed: number) {
    this.#random = createRandom(7919 * seed);
    this.#randomOfCloud = createRandom(104_729 * seed);
  }

  get phones(): Phone[] {
    return [...this.#phones.values()];
  }

  async startPhones(): Promise<void> {
    // In the app, a phone notices a dead channel after 45 seconds, which is three times the settling time.
    Object.assign(cloud.io.engine.opts, {
      pingInterval: (5 / 3) * SETTLING,
      pingTimeout: (4 / 3) * SETTLING,
    });
    for (const user of USERS) {
      const phone = await startPhone({ settling: SETTLING, uploadRest: 400, gathering: 20 });
      this.#phones.set(user, phone);
      this.#logSyncs(user, phone);
    }
    for (const phone of this.phones) phone.connectDevices();

    this.#ledger = new Ledger(factsOf(homeInCloud()), 1.3 * SETTLING);
    const change = cloud.data.change.bind(cloud.data);
    cloud.data.change = (edit) => {
      change(edit);
      this.#ledger.recordCloudState(factsOf(homeInCloud()));
    };
    this.#makeCloudReliable = makeCloudUnreliable(SETTLING, this.#randomOfCloud);
  }

  /** Lets the users do all this at random for this time. */
  async changeHomeCloseAppsAndGoOffline({ milliseconds }: { milliseconds: number }): Promise<void> {
    const { pick } = this.#choices;
    for (const end = Date.now() + milliseconds; Date.now() < end; ) {
      const user = pick(USERS);
      if (this.#closedPhones.has(user)) await this.#openApp(user);
      else await this.#actOnPhone(user);
      await sleep(pick([0, 0, 300, 1000, SETTLING, 2 * SETTLING]));
    }
  }

  /** Opens all apps, ends most troubles, and waits until everything has been synced. */
  async openAppsAndSync(): Promise<void> {
    await this.#untilOnline;
    for (const user of this.#closedPhones.keys()) await this.#openApp(user);
    await sleep(2 * SETTLING); // for the last repeated events
    // A phone that was closed during a save hasn't notified the others. They may also have outdated automations,
    // because the cloud's responses sometimes lacked the automations.
    this.#makeCloudReliable();
    for (const phone of this.phones) phone.readEverything();
    await untilSynced(...this.phones);
  }

  /** Returns the fields that have lost a user's latest change in the cloud, each with all its changes. */
  findUndoneChanges(): string[] {
    return this.#ledger.findFaults(factsOf(homeInCloud()));
  }

  async #actOnPhone(user: string): Promise<void> {
    const { pick } = this.#choices;
    const phone = this.#phones.get(user)!;
    if (!this.#offlineUser && this.#random() < 0.2) this.#untilOnline = this.#loseCloud(user, phone);
    if (this.#random() < 0.2 && phone.socket.connected) {
      this.#addLog(user, 'has a dead channel');
      phone.loseChannelUnnoticed();
    }
    for (let actions = pick([1, 1, 2, 3]); actions > 0; actions--) {
      const actingUser = { user, phone, isOffline: this.#offlineUser === user };
      this.#addLog(user, await doRandomAction(actingUser, this.#choices, this.#ledger));
    }
    if (this.#random() < 0.5 && this.#offlineUser !== user) {
      await sleep(pick([0, 50, 300, 1000, 2000]));
      await this.#closeApp(user, phone);
    }
  }

  async #loseCloud(user: string, phone: Phone): Promise<void> {
    this.#addLog(user, 'cannot reach the cloud');
    this.#offlineUser = user;
    void phone.goOffline();
    await sleep(this.#choices.pick([2, 5, 8]) * SETTLING);
    phone.goOnline();
    this.#offlineUser = undefined;
    this.#addLog(user, 'can reach the cloud again');
  }

  async #closeApp(user: string, phone: Phone): Promise<void> {
    this.#addLog(user, 'closes the app');
    this.#ledger.recordClosing(user, phone.hasUnsavedChanges());
    this.#closedPhones.set(user, phone);
    await phone.closeApp();
  }

  async #openApp(user: string): Promise<void> {
    this.#addLog(user, 'opens the app');
    const phone = await this.#closedPhones.get(user)!.reopenApp();
    this.#closedPhones.delete(user);
    this.#logSyncs(user, phone);
    phone.connectDevices();
    this.#phones.set(user, phone);
  }

  #addLog(user: string, what: string): void {
    this.log.push(`${now()} ${user} ${what}`);
  }

  /** Logs what the phone reads and saves. */
  #logSyncs(user: string, { cloudService }: Phone): void {
    const { syncDataFromCloud, syncDataToCloud } = cloudService;
    cloudService.syncDataFromCloud = async (...given) => {
      const requestedAt = now();
      const settings = await syncDataFromCloud(...given);
      this.#addLog(user, `reads since ${requestedAt} ${summarize(settings)}`);
      return settings;
    };
    cloudService.syncDataToCloud = async (token, settings, tag) => {
      this.#addLog(user, `saves ${tag} ${summarize(settings)}`);
      const answer = await syncDataToCloud(token, settings, tag);
      this.#addLog(user, 'has saved');
      return answer;
    };
  }
}

const summarize = ({ timers = [], routines = [], devices = [] }: SettingsPart): string =>
  [
    timers.map(({ duration }) => duration).join(),
    routines.map(({ id, hour, minute }) => `${id} ${hour}:${minute}`).join(),
    devices.map(({ name }) => name).join(),
  ].join(' | ');
