import { setTimeout as sleep } from 'node:timers/promises';
import { onTestFailed } from 'vitest';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { toDeviceRef } from '#/devices/deviceRef';
import { createRoom, createRoutine, createTimer } from '../newRecords';
import { cloud, type Phone, settingsInCloud, startPhone, untilSynced } from '../phonesOfOneCloud';
import { type Choices, createChoices } from './choices';
import { getSlotCommands } from './deviceSlots';
import { doRandomAction } from './doRandomAction';

/** Decides what the users do, and when. */
const SEED = Number(process.env.SEED ?? 35);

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

/** Three users with real phones, who change the same small home at random, so that their changes often conflict. */
export class RandomUsers {
  /** What happened. Each line begins with the time. */
  readonly #log: string[] = [];
  readonly #phones = new Map<string, Phone>();
  readonly #closedPhones = new Map<string, Phone>();
  /** The user whose phone currently reaches its lamps, but not the cloud. */
  #offlineUser: string | undefined;
  #untilOnline: Promise<void> | undefined;
  #makeCloudReliable = () => {};
  readonly #choices = createChoices(SEED);

  get phones(): Phone[] {
    return [...this.#phones.values()];
  }

  async startPhones(): Promise<void> {
    onTestFailed(() => this.#printSteps());
    cloud.data.change(createSmallHome);
    await cloud.data.saved();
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
  }

  /** Makes the cloud slow, and its responses often outdated or incomplete, until `endTroubles` is called. */
  makeCloudUnreliable(): void {
    this.#makeCloudReliable = makeCloudUnreliable(createChoices(SEED, 0, 1));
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

  async #actOnPhone(user: string, chances: Omit<Habits, 'seconds'>): Promise<void> {
    const { pick, chance } = this.#choices;
    const phone = this.#phones.get(user)!;
    if (!this.#offlineUser && chance(chances.offline)) this.#untilOnline = this.#loseCloud(user, phone);
    if (chance(chances.deadChannel) && phone.socket.connected) {
      this.#addLog(user, 'has a dead channel');
      phone.loseChannelUnnoticed();
    }
    for (let actions = pick([1, 1, 2, 3]); actions > 0; actions--) {
      const isOffline = this.#offlineUser === user;
      const action = await doRandomAction(phone, this.#choices, { isOffline });
      this.#addLog(user, `chose to ${toWords(action)}`);
    }
    if (chance(chances.closedApp) && this.#offlineUser !== user) {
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

  #printSteps(): void {
    console.log(`${[...this.#log, ...getSlotCommands()].sort().join('\n')}

To repeat these steps, run:

  SEED=${SEED} npx vitest --project app src/app/threePhones.test.ts

If the test passes this time, the fault depends on the timing, which differs in each run. Then write the steps as a test
with virtual time, as in incompleteResponses.test.ts.`);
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

/** Gives the account only four rooms, groups, routines and timers, so that three phones often change the same one. */
function createSmallHome(): void {
  const NUMBERS = [0, 1, 2, 3];
  const members = settingsInCloud().devices.map(toDeviceRef);
  const lampOf = (number: number) => members[number]!.localDeviceId;
  Object.assign(settingsInCloud(), {
    rooms: NUMBERS.map((number) => ({
      ...createRoom(`Room ${number}`),
      devices: members.slice(2 * number, 2 * number + 2),
    })),
    deviceGroups: NUMBERS.map((number) => ({
      id: `Group ${number}`,
      name: `Group ${number}`,
      type: 'group',
      devices: members.slice(number, number + 3),
    })),
    routines: NUMBERS.map((number) =>
      createRoutine({ id: 201 + number, name: `Routine ${number}`, lamp: lampOf(number) }),
    ),
    timers: NUMBERS.map((number) =>
      createTimer({ id: 1 + number, name: `Timer ${number}`, lamp: lampOf(number) }),
    ),
  });
}

/**
 * Makes the cloud slow and unreliable: its responses are out of date and incomplete, and some events are repeated.
 * Returns a function that leaves the cloud only slow.
 */
function makeCloudUnreliable({ between, chance }: Choices): () => void {
  const applyTo = cloud.faults.applyTo.bind(cloud.faults);
  let isReliable = false;
  cloud.faults.applyTo = async (what) => {
    const isEvent = !what.includes(' /'); // unlike "GET /settings"
    if (!isEvent) await sleep(between(0, SETTLING / 3));
    if (isReliable) return applyTo(what);
    // Some events are repeated, up to twice the settling time later. In the app, that is 30 seconds.
    if (isEvent) return { what, again: chance(0.2) ? between(0, 2 * SETTLING) : 0 };
    const without = chance(0.3) ? ['automations'] : [];
    const columns = { duration: chance(0.5) ? null : 0 };
    const behind = between(0, SETTLING / 3);
    return (await applyTo(what)) ?? { what, behind, isSparse: chance(0.3), without, columns };
  };
  return () => {
    isReliable = true;
  };
}
