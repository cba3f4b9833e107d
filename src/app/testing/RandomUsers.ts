import { setTimeout as sleep } from 'node:timers/promises';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { makeCloudUnreliable } from './cloudTroubles';
import { createSmallHome } from './createSmallHome';
import { getSlotCommands } from './deviceSlots';
import { doRandomAction } from './doRandomAction';
import { factsOf, Ledger } from './Ledger';
import { cloud, type Phone, startPhone, untilSynced } from './phonesOfOneCloud';
import { createRandomFromSeed, printStepsOfFailedTest } from './randomSteps';
import type { Choices } from './userActions';
import { homeInCloud } from './wholeHome';

/** How long it takes until everything in flight has arrived. In the app, that is 15 seconds. */
const SETTLING = 3000;

const USERS = ['Alice', 'Bob', 'Carol'];

const now = () => Date.now() % 1_000_000;

/** How the users spend their time. The chances are from 0 to 1, and apply whenever a user takes their phone. */
interface Habits {
  seconds: number;
  /** The chance that the phone can't reach the cloud for some seconds. */
  offline: number;
  /** The chance that the phone's live channel is dead. The phone notices this only later. */
  deadChannel: number;
  /** The chance that the user closes the app afterwards, even if the phone is still saving something. */
  closedApp: number;
}

/** Three users who change the same small home at random, so that their changes often conflict. */
export class RandomUsers {
  /** What happened. Each line begins with the time. */
  readonly #log: string[] = [];
  readonly #phones = new Map<string, Phone>();
  readonly #closedPhones = new Map<string, Phone>();
  /** The user whose phone currently reaches its lamps, but not the cloud. */
  #offlineUser: string | undefined;
  #untilOnline: Promise<void> | undefined;
  #ledger!: Ledger;
  #makeCloudReliable = () => {};

  readonly #random = createRandomFromSeed();
  #count = 0;
  readonly #choices: Choices = {
    pick: <T>(list: readonly T[]): T => list[Math.floor(this.#random() * list.length)]!,
    uniqueName: () => `${++this.#count} new`,
    number: () => 1 + (++this.#count % 99),
  };

  get phones(): Phone[] {
    return [...this.#phones.values()];
  }

  async startPhones(): Promise<void> {
    printStepsOfFailedTest(() => [...this.#log, ...getSlotCommands()].sort());
    await createSmallHome();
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
  }

  /** Makes the cloud slow, and its responses often outdated or incomplete, until `endTroubles` is called. */
  makeCloudUnreliable(): void {
    this.#makeCloudReliable = makeCloudUnreliable(SETTLING, createRandomFromSeed(104_729));
  }

  /** Lets the users change records of all kinds, start timers, and set up lamps again. */
  async changeHome({ seconds, ...chances }: Habits): Promise<void> {
    const { pick } = this.#choices;
    for (const end = Date.now() + 1000 * seconds; Date.now() < end; ) {
      const user = pick(USERS);
      if (this.#closedPhones.has(user)) await this.#openApp(user);
      else await this.#actOnPhone(user, chances);
      await sleep(pick([0, 0, 300, 1000, SETTLING, 2 * SETTLING]));
    }
  }

  /** Opens all apps, lets them reach the cloud, and waits until everything has been synced. The cloud stays slow. */
  async endTroubles(): Promise<void> {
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

  async #actOnPhone(user: string, chances: Omit<Habits, 'seconds'>): Promise<void> {
    const { pick } = this.#choices;
    const phone = this.#phones.get(user)!;
    if (!this.#offlineUser && this.#random() < chances.offline)
      this.#untilOnline = this.#loseCloud(user, phone);
    if (this.#random() < chances.deadChannel && phone.socket.connected) {
      this.#addLog(user, 'has a dead channel');
      phone.loseChannelUnnoticed();
    }
    for (let actions = pick([1, 1, 2, 3]); actions > 0; actions--) {
      const actingUser = { user, phone, isOffline: this.#offlineUser === user };
      const action = await doRandomAction(actingUser, this.#choices, this.#ledger);
      this.#addLog(user, `chose to ${toWords(action)}`);
    }
    if (this.#random() < chances.closedApp && this.#offlineUser !== user) {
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
    this.#log.push(`${now()} ${user} ${what}`);
  }

  /** Logs what the phone reads and saves. */
  #logSyncs(user: string, { cloudService }: Phone): void {
    const { syncDataFromCloud, syncDataToCloud } = cloudService;
    cloudService.syncDataFromCloud = async (...given) => {
      const requestedAt = now();
      const settings = await syncDataFromCloud(...given);
      this.#addLog(user, `has read the home, which was requested at ${requestedAt}: ${summarize(settings)}`);
      return settings;
    };
    cloudService.syncDataToCloud = async (token, settings, tag) => {
      this.#addLog(user, `saves the home after ${tag}: ${summarize(settings)}`);
      const answer = await syncDataToCloud(token, settings, tag);
      this.#addLog(user, 'has saved the home');
      return answer;
    };
  }
}

/** Returns the words of a name such as "makeRoutine". */
const toWords = (name: string) => name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);

const summarize = ({ timers = [], routines = [], devices = [] }: SettingsPart): string =>
  [
    timers.map(({ duration }) => duration).join(),
    routines.map(({ id, hour, minute }) => `${id} ${hour}:${minute}`).join(),
    devices.map(({ name }) => name).join(),
  ].join(' | ');
