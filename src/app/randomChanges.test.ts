import { expect, it } from 'vitest';
import { lampTask } from '#/control/testing/schedules';
import { createRandom } from '#/core/testing/createRandom';
import { toDeviceRef } from '#/devices/deviceRef';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import {
  HomeHistory,
  includesField,
  listFields,
  MAX_TIME_DIFFERENCE,
  NO_ROOM,
  type Target,
} from './testing/HomeHistory';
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
import { homeInCloud, homeOnPhone } from './testing/wholeHome';

/*
 * Three users change their home at random, each on a phone of their own, while all kinds of things go wrong. Each seed
 * gives another story, which is the same in each run. If it fails, the test leaves out all steps and `troubles` that make
 * no difference, and prints the rest. To try more seeds:
 *   SEEDS=1-500 npx vitest run src/app/randomChanges.test.ts
 */
const [firstSeed = 1, lastSeed = firstSeed] = (process.env.SEEDS ?? '1-8').split('-').map(Number);
const seeds = Array.from({ length: lastSeed - firstSeed + 1 }, (_, index) => firstSeed + index);

const STEPS = Array.from({ length: 14 }, (_, index) => `step ${index}`);

// The limit is long enough to shorten a story that has failed.
it.each(seeds)(
  'the cloud and all phones end up with the latest changes (seed %i)',
  { timeout: 10 * MINUTE },
  async (seed) => {
    await play(seed, []).catch(async (failure) => {
      let story = log;
      const skipped: string[] = [];
      for (const part of [...STEPS, ...Object.keys(troubles)])
        await play(seed, [...skipped, part]).catch((error) => {
          skipped.push(part); // The story fails without this part as well.
          [story, failure] = [log, error];
        });
      console.log(story.join('\n'));
      throw failure;
    });
  },
);

/** What has happened in the current story. */
let log: string[];
const note = (event: string) => log.push(`${new Date().toISOString()} ${event}`);

let history: HomeHistory;

/** Plays a story without some of its steps and troubles, which doesn't change the others. Rejects if it ends badly. */
async function play(seed: number, skipped: string[]): Promise<void> {
  const endHome = await startSharedHome(seed);
  log = [];
  history = new HomeHistory(listFields(homeInCloud(cloud.storedAccount)));
  // The users repeat a few kinds of changes, so that they often change the same things.
  const { pick } = createChoices(`${seed}`);
  const habits = Array.from({ length: 6 }, () => changes[pick(Object.keys(changes))]!);
  try {
    for (const step of STEPS)
      if (!skipped.includes(step)) await playStep(`${seed}, ${step}`, habits, skipped);
    await passTime(MINUTE); // until all troubles are over

    await expectInTheEnd();
    for (const user of [alice, bob, carol]) expectRightTime(user, MAX_TIME_DIFFERENCE / 2);
    expect(history.findFaults(listFields(homeInCloud(cloud.storedAccount)))).toEqual([]);
  } finally {
    endHome();
  }
}

/** Causes some troubles for a user, who then changes something. */
async function playStep(name: string, habits: Act[], skipped: string[]): Promise<void> {
  const choices = createChoices(name);
  const user = choices.pick([alice, bob, carol]);
  if (!user.isOpen) {
    note(`${user.name} opens the app again`);
    await user.reopenApp();
  }
  if (choices.chance(0.7)) await passTime(1.5 * SECOND);
  for (const [trouble, cause] of Object.entries(troubles))
    if (!skipped.includes(trouble)) await cause(user, createChoices(`${name}, ${trouble}`));
  noteConditions(user);
  expectRightTime(user, 10 * SECOND);

  recordChange(user, choices, choices.pick(habits));
  await passTime(choices.pick([0.1, 0.4, 1, 2.5, 6, 30]) * SECOND);
}

/** Notes how the cloud and the network treat the phone, but only what isn't normal. */
function noteConditions({ name }: VirtualUser): void {
  const conditions = JSON.stringify(cloud.getConditions(name), (_, value) => value || undefined);
  if (conditions !== '{}') note(`${name}’s phone has these conditions: ${conditions}`);
}

/** Expects that a phone knows the cloud's time, whatever its own clock shows. */
const expectRightTime = ({ name, cloudTime }: VirtualUser, maxError: number) =>
  expect(Math.abs(cloudTime() - Date.now()), `the error of ${name}’s cloud time`).toBeLessThan(maxError);

/** Lets a user change something, and records what this changes on their phone. */
function recordChange(user: VirtualUser, choices: Choices, change: Act): void {
  const from = Date.now();
  const readFields = () => listFields(homeOnPhone(user.getState()));
  const before = readFields();
  const record = (targets?: Target[]) => {
    const after = readFields();
    for (const [name, field] of new Map([...before, ...after])) {
      const value = after.get(name)?.value;
      // A lamp only has no room if its room was removed, which is recorded separately.
      if (before.get(name)?.value === value || value === NO_ROOM) continue;
      if (targets && !includesField(targets, field)) continue;
      history.add({ ...field, value, user: user.name, from, until: Date.now() });
      note(`${user.name} changes the ${name} to ${value}`);
    }
  };

  const request = change(user, choices);
  if (!(request instanceof Promise)) {
    record();
    return;
  }
  const { targets } = choices;
  const unconfirmed = { targets, sentAt: from };
  history.unconfirmed.add(unconfirmed);
  request.then(
    () => {
      history.unconfirmed.delete(unconfirmed);
      // In the meantime, the phone may also have received what other users have changed.
      record(targets);
    },
    (error) => note(`${user.name} can’t change ${JSON.stringify(targets)}: ${error}`),
  );
}

type Choices = ReturnType<typeof createChoices>;

/** Makes random choices. The same text always gives the same ones. */
function createChoices(text: string) {
  let seed = 1;
  // The second round lets the last letters change the first choice as well.
  for (const letter of text + text) seed = (seed * 48_271 + letter.charCodeAt(0)) % 2_147_483_646;
  const random = createRandom(1 + seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  /** What the user changes. */
  const targets: Target[] = [];
  return {
    chance: (share: number): boolean => random() < share,
    between: (least: number, most: number): number => Math.round(least + (most - least) * random()),
    /** Returns a whole number from 1 to `most`. */
    number: (most: number): number => 1 + Math.floor(random() * most),
    pick,
    targets,
    /** Returns a name that nothing else has. */
    newName(): string {
      const record = `new in ${text}, ${targets.length}`;
      targets.push({ record });
      return record;
    },
    /**
     * Calls `change` with one of these records. Does nothing if there are none. `part` is the part of the record that may
     * change. By default, all parts may change.
     */
    changeOne<R>(records: readonly string[], change: (record: string) => R, part?: string): R | undefined {
      if (records.length === 0) return undefined;
      const record = pick(records);
      targets.push({ record, part });
      return change(record);
    },
  };
}

type Act = (user: VirtualUser, choices: Choices) => unknown;

const dimAnyLamp = (user: VirtualUser, { pick, number }: Choices) =>
  lampTask([user.device(pick(user.devices())).localDeviceId], number(99));

/**
 * What users can change. If a function returns a promise, the phone only shows the change once the cloud or a lamp has
 * accepted it.
 */
const changes: Record<string, Act> = {
  addRoom: (user, { newName }) => user.addRoom(newName()),
  renameRoom: (user, { changeOne, newName }) =>
    changeOne(user.rooms(), (room) => user.renameRoom(room, newName())),
  removeRoom: (user, { changeOne }) => changeOne(user.rooms(), user.removeRoom),
  moveDevice: (user, { changeOne, pick }) =>
    changeOne(user.rooms(), (room) => user.moveToRoom(pick(user.devices()), room)),
  renameDevice: (user, { changeOne, newName }) =>
    changeOne(user.devices(), (device) => user.renameDevice(device, newName())),

  addGroup: (user, { newName }) => user.addGroup(newName()),
  chooseMembers: (user, { changeOne, chance }) =>
    changeOne(user.groups(), (group) => {
      const members = user.devices().filter(() => chance(0.5));
      user.changeGroup(group, { devices: members.map((name) => toDeviceRef(user.device(name))) });
    }),
  removeGroup: (user, { changeOne }) => changeOne(user.groups(), user.removeGroup),

  addRoutine: (user, choices) => user.addRoutine(choices.newName(), { tasks: [dimAnyLamp(user, choices)] }),
  changeTask: (user, choices) =>
    choices.changeOne(user.routines(), (routine) =>
      user.changeRoutine(routine, { tasks: [dimAnyLamp(user, choices)] }),
    ),
  changeTime: (user, { changeOne, number }) =>
    changeOne(user.routines(), (routine) =>
      user.changeRoutine(routine, { dayOfWeek: [number(7)], hour: number(23), minute: number(59) }),
    ),
  switchRoutine: (user, { changeOne, chance }) =>
    changeOne(user.routines(), (routine) => user.changeRoutine(routine, { isEnabled: chance(0.5) })),
  removeRoutine: (user, { changeOne }) => changeOne(user.routines(), user.removeRoutine),

  addTimer: (user, { newName }) => user.addTimer(newName()),
  changeDuration: (user, { changeOne, number }) =>
    changeOne(user.timers(), (timer) => user.changeTimer(timer, { duration: 1000 * number(999) })),
  removeTimer: (user, { changeOne }) => changeOne(user.timers(), user.removeTimer),
  startTimer: (user, { changeOne }) =>
    changeOne(user.timers(), (timer) => user.startTimer(timer, LONGER_THAN_ANY_TEST), 'end'),
  stopTimer(user, { changeOne }) {
    const running = user.timers().filter((timer) => user.timer(timer).runningUntil);
    return changeOne(running, user.stopTimer, 'end');
  },

  addAutomation: (user, { newName }) => user.addAutomation(newName()),
  changeCondition(user, { changeOne, newName }) {
    const conditions = () => [{ name: newName(), device: { entityInfo: [] } }];
    const change = (name: string) => user.changeAutomation(name, { conditions: conditions() });
    return changeOne(user.automations(), change, 'condition');
  },
  changeAction(user, { changeOne, newName }) {
    const change = (name: string) =>
      user.changeAutomation(name, { actions: [{ name: newName(), entityInfo: [] }] });
    return changeOne(user.automations(), change, 'action');
  },
  removeAutomation: (user, { changeOne }) => changeOne(user.automations(), user.removeAutomation),

  addEffect: (user, { newName }) => user.addEffect(newName()),
  changeColors: (user, { changeOne, newName }) =>
    changeOne(user.effects(), (effect) => user.changeEffect(effect, { colors: [newName()] }), 'colors'),
  changeIcon: (user, { changeOne, newName }) =>
    changeOne(user.effects(), (effect) => user.changeEffect(effect, { icon: newName() }), 'icon'),
  removeEffect: (user, { changeOne }) => changeOne(user.effects(), user.removeEffect),

  changeMusicPort: (user, { number }) =>
    user.dispatch(musicSyncActions.updateNetworkState({ broadcastPort: 60_000 + number(999) })),

  startShortTimer: (user, { changeOne }) =>
    changeOne(user.timers(), (timer) => user.startTimer(timer, MINUTE), 'end'),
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

const LONGER_THAN_ANY_TEST = 3 * HOUR;

/** What can go wrong. Each function is called when the user is about to change something. */
const troubles: Record<string, Act> = {
  slowSaves(user, { chance, between }) {
    const saveDelay = chance(0.2) ? between(1 * SECOND, 4 * SECOND) : undefined;
    // Sometimes, a save takes longer than the phone waits for the response.
    user.setConditions({ saveDelay: chance(0.05) ? between(10 * SECOND, 20 * SECOND) : saveDelay });
  },
  lostResponses(user, { chance }) {
    user.setConditions({ losesResponses: chance(0.1) });
  },
  lateResponses(user, { chance, between }) {
    user.setConditions({
      readDelay: chance(0.3) ? between(0.3 * SECOND, 2 * SECOND) : undefined,
      // The home as it was some seconds ago, but not more than the app allows for (`getReadLag`).
      responseAge: chance(0.3) ? between(0, 4.5 * SECOND) : 0,
    });
  },
  /** The cloud leaves out empty fields, and sometimes even the automations. */
  missingLists(user, { chance }) {
    const without = chance(0.3) ? ['automations'] : [];
    user.setConditions({ answerFormat: chance(0.3) ? { isSparse: true, without } : undefined });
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
    note(`${user.name}’s live channel dies`);
    user.loseChannelUnnoticed();
    setTimeout(
      () => {
        if (!user.isOpen) return;
        note(`${user.name}’s phone opens another live channel`);
        user.openChannel();
      },
      between(0, 45 * SECOND),
    );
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
    const losesSaves = chance(0.3);
    note(`${other.name} closes the app${losesSaves ? ', and the save in flight gets lost' : ''}`);
    other.setConditions({ losesSaves });
    other.closeApp();
  },
  /** The phone's clock is hours off. */
  async wrongClocks(user, { chance, between }) {
    if (!chance(0.15)) return;
    // In reality, the phone reaches the cloud before the user has returned from its settings.
    user.goOnline();
    const ahead = between(-12 * HOUR, 12 * HOUR);
    note(`${user.name}’s clock is now ${(ahead / HOUR).toFixed(1)} hours ahead`);
    user.setClockAhead(ahead);
    await untilDone(user.untilRead());
  },
};
