import { expect, it } from 'vitest';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { type Choices, createChoices, randomChanges } from './testing/randomChanges';
import type { VirtualUser } from './testing/virtualHome/startVirtualUser';
import { HOUR, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';
import { homeInCloud, homeOnPhone, type WholeHome } from './testing/wholeHome';

/*
 * Three users change their home at random, each on a phone of their own, while all kinds of things go wrong. Each seed
 * gives another story. To try more of them, run each range in a process of its own:
 *   SEEDS=1-500 npx vitest run src/app/randomChanges.test.ts
 */
const [firstSeed = 1, lastSeed = firstSeed] = (process.env.SEEDS ?? '1-8').split('-').map(Number);
const seeds = Array.from({ length: lastSeed - firstSeed + 1 }, (_, index) => firstSeed + index);

it.each(seeds)(
  'the cloud and all phones end up with the latest changes (seed %i)',
  async (seed) => {
    const steps = Array.from({ length: 14 }, (_, step) => step);
    const story = { seed, steps, possibleTroubles: Object.keys(troubles) };

    await play(story).catch(async (error) => {
      throw await findSmallestFailure(story, error);
    });
  },
  600_000,
);

interface Story {
  seed: number;
  /** The numbers of the steps. In each, a user changes something. */
  steps: number[];
  /** The names of the troubles that can happen. */
  possibleTroubles: string[];
}

/** Lets the users change their home. Rejects if it isn't as it should be in the end. */
async function play({ seed, steps, possibleTroubles }: Story): Promise<void> {
  const endHome = await startSharedHome(seed);
  const history = new History(homeInCloud(cloud.storedAccount));
  // The users repeat a few kinds of changes, so that they often change the same things.
  const { pick } = createChoices(`${seed}`);
  const habits = Array.from({ length: 6 }, () => pick(Object.keys(changes)));
  try {
    for (const step of steps) {
      const choices = createChoices(`${seed}.${step}`);
      const user = choices.pick([alice, bob, carol]);
      if (!user.isOpen) await user.reopenApp();
      if (choices.chance(0.7)) await passTime(1.5 * SECOND);
      for (const name of possibleTroubles)
        await troubles[name]!(user, createChoices(`${seed}.${step} ${name}`));
      expectRightTime(user, 10 * SECOND);

      const change = changes[choices.pick(habits)]!;
      history.record(user, choices, () => change(user, choices));
      await passTime(choices.pick([0.1, 0.4, 1, 2.5, 6, 30]) * SECOND);
    }
    await passTime(MINUTE); // until all troubles are over
    await expectInTheEnd();
    for (const user of [alice, bob, carol]) expectRightTime(user, MAX_TIME_DIFFERENCE / 2);
    expect(history.findFaults(homeInCloud(cloud.storedAccount))).toEqual([]);
  } catch (error) {
    throw new Error(`With ${possibleTroubles}:\n${history.log.join('\n')}`, { cause: error });
  } finally {
    endHome();
  }
}

/** Expects that a phone knows the cloud's time, whatever its own clock shows. */
const expectRightTime = ({ name, cloudTime }: VirtualUser, maxError: number) =>
  expect(Math.abs(cloudTime() - Date.now()), `the error of ${name}’s cloud time`).toBeLessThan(maxError);

/** Leaves out every step and trouble without which the story still fails. Returns the last error. */
async function findSmallestFailure(story: Story, error: unknown): Promise<unknown> {
  const leaveOut = async (part: 'steps' | 'possibleTroubles', entry: unknown) => {
    const smaller = { ...story, [part]: story[part].filter((other) => other !== entry) };
    await play(smaller).catch((newError) => {
      story = smaller;
      error = newError;
    });
  };
  for (const trouble of story.possibleTroubles) await leaveOut('possibleTroubles', trouble);
  for (const step of story.steps) await leaveOut('steps', step);
  return error;
}

type Act = (user: VirtualUser, choices: Choices) => unknown;

/** What a user can change in a step. */
const changes: Record<string, Act> = {
  ...randomChanges,
  startShortTimer: (user, { changeOne }) =>
    changeOne(user.timers(), (timer) => user.startTimer(timer, MINUTE)),
  /** Resets a lamp and sets it up again in a new room, which gives the lamp another key. */
  setUpAgain: (user, { changeOne, newName }) =>
    changeOne(user.devices(), (oldName) => {
      const { localDeviceId } = user.device(oldName);
      const name = newName();
      user.removeDevice(oldName);
      user.setUpLamp(localDeviceId, { name, accessToken: newName() });
      const room = newName();
      user.addRoom(room);
      user.moveToRoom(name, room);
    }),
};

/** What can go wrong. Each function is called when the user is about to change something. */
const troubles: Record<string, Act> = {
  slowSaves(user, { chance, between }) {
    const saveDelay = chance(0.2) ? between(1 * SECOND, 4 * SECOND) : 50;
    // Sometimes, a save takes longer than the phone waits for the response.
    user.setConditions({ saveDelay: chance(0.05) ? between(10 * SECOND, 20 * SECOND) : saveDelay });
  },
  lostResponses(user, { chance }) {
    user.setConditions({ losesResponses: chance(0.1) });
  },
  lateResponses(user, { chance, between }) {
    user.setConditions({
      readDelay: chance(0.3) ? between(0.3 * SECOND, 2 * SECOND) : 50,
      // The home as it was some seconds ago, but not more than the app allows for (`getReadLag`).
      responseAge: chance(0.3) ? between(0, 4.5 * SECOND) : 0,
    });
  },
  /** The cloud leaves out empty fields, and sometimes even the automations. */
  missingLists(user, { chance }) {
    const without = chance(0.3) ? ['automations'] : [];
    user.setConditions({ answerFormat: chance(0.3) ? { isSparse: true, without } : {} });
  },
  /** For a while, the phone can read but not save, and has no live channel. */
  refusedSaves(user, { chance, between }) {
    if (!chance(0.15)) return;
    user.blockSaves();
    setTimeout(user.allowSaves, between(10 * SECOND, MINUTE));
  },
  /** For a while, the phone can't reach the cloud at all. */
  offlinePhones(user, { chance, between }) {
    if (!chance(0.15)) return;
    user.goOffline();
    setTimeout(user.goOnline, between(10 * SECOND, MINUTE));
  },
  /** The phone notices only later that its live channel is dead. */
  deadChannels(user, { chance, between }) {
    if (!chance(0.1)) return;
    user.loseChannelUnnoticed();
    setTimeout(() => user.isOpen && user.openChannel(), between(0, 45 * SECOND));
  },
  repeatedEvents(_, { chance, between }) {
    cloud.getRepeatDelay = () => (chance(0.3) ? between(0, 30 * SECOND) : 0);
  },
  unorderedRequests(_, { between }) {
    cloud.getRequestDelay = () => between(0, 5 * SECOND);
  },
  /** Another user closes the app, even in the middle of a save, which may then get lost. */
  closedApps(user, { chance, pick }) {
    user.setConditions({ losesSaves: false });
    const other = pick([alice, bob, carol]);
    if (other === user || !other.isOpen || chance(0.6)) return;
    other.setConditions({ losesSaves: chance(0.3) });
    other.closeApp();
  },
  /** The phone's clock is hours off. */
  async wrongClocks(user, { chance, between }) {
    if (!chance(0.15)) return;
    // In reality, the phone reaches the cloud before the user has returned from its settings.
    user.goOnline();
    user.setClockAhead(between(-12 * HOUR, 12 * HOUR));
    await untilDone(user.untilRead());
  },
};

/** What a user has changed on a phone. */
interface Change {
  /** For example, "name of Room 1". */
  field: string;
  /** Undefined if the record was removed. */
  value: unknown;
  user: string;
  from: number;
  until: number;
}

/**
 * By how many milliseconds the cloud time of two phones may differ. A phone that hasn't had a quick response from the
 * cloud yet doesn't know the time more precisely.
 */
const MAX_TIME_DIFFERENCE = 6 * SECOND;

/** After this time, a request has either changed the cloud, or it is lost. */
const LONGEST_REQUEST = 30 * SECOND;

/** Records who has changed what, and finds the fields that don't have their latest value in the end. */
class History {
  readonly log: string[] = [];
  readonly #changes: Change[] = [];
  /** Requests that have failed or were interrupted. The cloud may have saved the change nevertheless. */
  readonly #unconfirmed = new Set<{ names: string[]; until: number }>();

  constructor(home: WholeHome) {
    const longAgo = { user: '', from: Number.NEGATIVE_INFINITY, until: Number.NEGATIVE_INFINITY };
    for (const [field, value] of listFields(home)) this.#changes.push({ field, value, ...longAgo });
  }

  /** Calls `change`, and records what it changes on the user's phone. */
  record(user: VirtualUser, { names }: Choices, change: () => unknown): void {
    const from = Date.now();
    const before = listFields(homeOnPhone(user.getState()));
    const note = (mayBeChanged: (field: string) => boolean) => {
      const after = listFields(homeOnPhone(user.getState()));
      for (const field of [...new Set([...before.keys(), ...after.keys()])].filter(mayBeChanged)) {
        const value = after.get(field);
        // A lamp only has no room if its room was removed, which is recorded separately.
        if (before.get(field) === value || value === NO_ROOM) continue;
        this.#changes.push({ field, value, user: user.name, from, until: Date.now() });
        this.log.push(`${new Date().toISOString()} ${user.name}: ${field} = ${value}`);
      }
    };

    const request = change();
    if (!(request instanceof Promise)) {
      note(() => true);
      return;
    }
    const unconfirmed = { names, until: from + LONGEST_REQUEST };
    this.#unconfirmed.add(unconfirmed);
    const confirm = () => {
      this.#unconfirmed.delete(unconfirmed);
      // In the meantime, the phone may also have received what other users have changed.
      note((field) => names.some((name) => field.endsWith(name)));
    };
    request.then(confirm, () => {}); // The user may see an error.
  }

  findFaults(home: WholeHome): string[] {
    const fields = listFields(home);
    const everyField = new Set([...fields.keys(), ...this.#changes.map(({ field }) => field)]);
    return [...everyField].flatMap((field) => {
      const changes = this.#changes.filter((change) => change.field === field);
      if (this.#mayBeOverwritten(field, changes)) return [];
      const value = fields.get(field);
      const expected = getLatestValues(changes).map((latest) => {
        if (field.startsWith('end') && Number(latest) < Date.now()) return 0; // the timer has ended
        if (field.startsWith('room') && !fields.has(`name of ${latest}`)) return NO_ROOM; // it was removed
        if (field.startsWith('name of lamp') && value === undefined) return undefined; // it has a new key
        return latest;
      });
      return expected.includes(value) ? [] : `The ${field} is ${value} instead of ${expected.join(' or ')}`;
    });
  }

  /** Whether an unconfirmed request may have changed the field later than everybody else. */
  #mayBeOverwritten(field: string, changes: Change[]): boolean {
    return [...this.#unconfirmed].some(
      ({ names, until }) =>
        names.some((name) => field.endsWith(name)) && !changes.some(({ from }) => from > until),
    );
  }
}

/** Returns several values if users changed the field at almost the same time, because each of them may win. */
function getLatestValues(changes: Change[]): unknown[] {
  if (changes.some(({ value }) => value === undefined)) return [undefined]; // removed records stay removed
  const isReplaced = ({ user, until }: Change, index: number) =>
    changes.slice(index + 1).some((later) => later.user === user || later.from - until > MAX_TIME_DIFFERENCE);
  return changes.filter((change, index) => !isReplaced(change, index)).map(({ value }) => value);
}

const NO_ROOM = 'no room';

type Named = { name: string };

/** Lists everything that users can change separately. */
function listFields(home: WholeHome): Map<string, unknown> {
  const fields = new Map<string, unknown>([['music port', home.settings.musicPort]]);
  const set = (field: string, value: unknown) => fields.set(field, fields.has(field) ? 'duplicated' : value);
  for (const { id, name } of [...home.rooms, ...home.deviceGroups]) set(`name of ${id}`, name);
  for (const { localDeviceId: lamp, accessToken: key, name } of home.devices) {
    const hasLamp = ({ devices }: Record<string, unknown>) => (devices as unknown[]).includes(lamp);
    const roomsWithLamp = home.rooms.filter(hasLamp).map(({ id }) => id);
    set(`key of ${lamp}`, key);
    set(`name of lamp ${lamp} with the key ${key}`, name);
    set(`room of ${lamp}`, roomsWithLamp.join(' and ') || NO_ROOM);
    for (const group of home.deviceGroups) set(`place of ${lamp} in ${group.id}`, hasLamp(group));
  }
  for (const { name, isEnabled, dayOfWeek, hour, minute, tasks } of home.routines) {
    set(`switch of ${name}`, isEnabled);
    set(`time of ${name}`, `${dayOfWeek} ${hour}:${minute}`);
    set(`light of ${name}`, (tasks as ScheduleTask[])[0]!.lampTask!.brightness);
  }
  for (const { name, duration, runningUntil } of home.timers) {
    set(`duration of ${name}`, duration);
    set(`end of ${name}`, runningUntil || 0);
  }
  for (const { name, conditions, actions } of home.automations) {
    set(`condition of ${name}`, (conditions as Named[])[0]?.name ?? 'none');
    set(`action of ${name}`, (actions as Named[])[0]?.name ?? 'none');
  }
  for (const { label, colors, icon } of home.effects) {
    set(`colors of ${label}`, String(colors));
    set(`icon of ${label}`, String(icon));
  }
  return fields;
}
