import { randomBytes } from 'node:crypto';
import { beforeEach, expect, it, onTestFailed, vi } from 'vitest';
import { convertRoutineToCommand } from '#/control/commandText/convertSchedule';
import { sleep } from '#/core/time';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import type { OnboardingContext } from '#/onboarding/onboardingContext';
import {
  cloud,
  home,
  type Phone,
  startHome,
  startPhoneWithDevices,
  untilSynced,
} from './testing/phonesAtHome';
import { type Choices, createChoices, randomChanges } from './testing/randomChanges';
import { homeInCloud, homeOnPhone } from './testing/wholeHome';

/*
 * Three users change their home at random, and their phones store the changes on real lamps. Whether the latest changes win
 * is tested in simulated time, in `randomChanges.test.ts`.
 *
 * A failed test can be repeated with the same SEED. If it then passes, the fault depends on the timing, which differs in
 * each run. Then write the steps as a test with simulated time, as in `incompleteResponses.test.ts`.
 */
const SEED = process.env.SEED ?? '35';

/** How long it takes until everything in flight has arrived. In the app, that is 15 seconds. */
const SETTLING = 1500;

beforeEach(startHome);
vi.stubEnv('TZ', 'UTC'); // Otherwise, the clocks of some lamps would differ from those of the phones.

it('three phones and all lamps agree in the end, whatever has gone wrong in between', async () => {
  const log: string[] = [];
  onTestFailed(() => printLog(log));
  const makeReliable = makeCloudUnreliable(createChoices(`${SEED} cloud`));
  const times = { settling: SETTLING, uploadRest: 200, gathering: 20 };
  const phones: Phone[] = [];
  while (phones.length < 3) phones.push(await startPhoneWithDevices(times));

  for (const number of [1, 2, 3, 4]) {
    phones[0]!.addRoutine(`Routine ${number}`);
    phones[0]!.addTimer(`Timer ${number}`);
  }

  const { chance, pick } = createChoices(SEED);
  for (let step = 1, end = Date.now() + 20_000; Date.now() < end; step++) {
    const phone = pick(phones);
    if (!phone.isOpen) {
      await phone.reopenApp();
    }
    if (chance(0.2)) {
      void phone.goOffline();
      void sleep(pick([2, 5, 8]) * SETTLING).then(phone.goOnline);
    }
    if (chance(0.2)) phone.loseChannelUnnoticed();
    for (let count = pick([1, 1, 2, 3]); count > 0; count--) {
      const change = pick([...Object.keys(randomChanges), 'setUpAgain']);
      log.push(`${Date.now()} ${phone.name}: ${change}`);
      const choices = createChoices(`${SEED}.${step}.${count}`);
      if (change === 'setUpAgain') await setUpAgain(phone, choices);
      else void changeInBackground(() => randomChanges[change]!(phone, choices));
    }
    if (chance(0.5)) {
      await sleep(pick([0, 50, 300, 1000])); // The phone may still be saving something.
      await phone.closeApp();
    }
    await sleep(pick([0, 0, 0.1, 0.3, 1, 2]) * SETTLING);
  }

  for (const phone of phones) {
    phone.goOnline();
    if (phone.isOpen) continue;
    await phone.reopenApp();
  }
  await sleep(2 * SETTLING); // for the last repeated events
  // A phone that was closed during a save hasn't notified the others. They may also have outdated automations, because the
  // cloud's responses sometimes lacked the automations.
  makeReliable();
  for (const phone of phones) phone.readEverything();
  await untilSynced(...phones);

  await vi.waitFor(() => expectAgreement(phones));
});

/** Doesn't wait for the cloud, so that the app can be closed in the meantime. The user may see an error. */
const changeInBackground = async (change: () => unknown) => Promise.resolve(change()).catch(() => {});

/**
 * Makes the cloud slow and unreliable: its responses are out of date and incomplete, and some events are repeated.
 * Returns a function that leaves the cloud only slow.
 */
function makeCloudUnreliable({ between, chance }: Choices): () => void {
  // In the app, a phone notices a dead channel after 45 seconds, which is three times the settling time.
  Object.assign(cloud.io.engine.opts, { pingInterval: (5 / 3) * SETTLING, pingTimeout: (4 / 3) * SETTLING });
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

/** When each lamp was last set up again. In reality, a setup takes longer than any save, so two can't follow at once. */
const setUpAt = new Map<string, number>();

/** Resets a lamp, and sets it up again with this phone, which gives the lamp new keys. */
async function setUpAgain(phone: Phone, { changeOne, newName }: Choices): Promise<void> {
  const isReady = (name: string) =>
    Date.now() - (setUpAt.get(phone.device(name).localDeviceId) ?? 0) > 2 * SETTLING;
  const lamps = phone.devices().filter((name) => phone.device(name).productId.includes('.lighting.'));
  await changeOne(lamps.filter(isReady), async (name) => {
    const { localDeviceId } = phone.device(name);
    const lamp = home.device(localDeviceId);
    setUpAt.set(localDeviceId, Date.now());
    await lamp.reset();
    const { productId, manufacturerId, hardwareRevision } = lamp.record;
    const device = {
      unit_id: localDeviceId,
      product_id: productId,
      manufacturer_id: manufacturerId,
      hw_version: hardwareRevision,
      fw_version: lamp.firmwareVersion,
      fw_build: '',
    };
    const keys = { aesKey: randomBytes(16).toString('hex'), accessToken: randomBytes(10).toString('hex') };
    const context = {
      device,
      ssid: 'Home',
      bleUuid: '',
      devicesInUse: [] as string[],
      ...keys,
    } as OnboardingContext;
    await phone.forgetFormerDevice(context, new AbortController().signal);
    phone.saveDevice(context);
    // With a default name such as "Lamp 5", the lamp couldn't be told apart from the one before the reset.
    phone.dispatch(deviceActions.updateDeviceWithoutSync({ localDeviceId, name: newName() }));
    lamp.adopt({ ssid: 'Home', password: '', timezone: '', ...keys });
    await lamp.plugIn();
  });
}

/** Expects that all phones show the home that the cloud has stored, and that the lamps have its keys and schedules. */
function expectAgreement(phones: Phone[]): void {
  for (const phone of phones) expect(homeOnPhone(phone.getState())).toEqual(homeInCloud(cloud.storedAccount));
  const { devices, ...lists } = cloud.storedAccount.settings;
  const { routines, timers } = lists as unknown as { routines: Routine[]; timers: Timer[] };
  for (const { localDeviceId, name, accessToken, hardwareRevision } of devices) {
    const { record, slots } = home.device(localDeviceId);
    expect(record.accessToken, `the key of ${name}`).toBe(accessToken);

    const runningTimers = timers.filter(
      ({ runningUntil, savedDevices }) => runningUntil && savedDevices?.includes(localDeviceId),
    );
    const ownRoutines = routines.filter(
      ({ isEnabled, tasks }) => isEnabled && tasks[0]!.devices.includes(localDeviceId),
    );
    expect(slots.map(({ id }) => id).sort(), `the slots of ${name}`).toEqual(
      [...runningTimers, ...ownRoutines].map(({ id }) => id).sort(),
    );
    for (const routine of ownRoutines)
      expect(slots.find(({ id }) => id === routine.id)!.commands, `${routine.name} on ${name}`).toBe(
        convertRoutineToCommand(routine, routine.tasks[0]!, [], 'light', hardwareRevision),
      );
  }
}

/** Prints what the users did, and what the cloud and the devices have received. */
function printLog(log: string[]): void {
  const received = [{ name: 'cloud', journal: cloud.journal }, ...home.devices].flatMap(({ name, journal }) =>
    journal
      .list()
      .filter(({ what }) => /settings|effects|automation|routine/i.test(what))
      .map(({ at, what, body }) => `${at} ${name} receives ${what} ${JSON.stringify(body)}`),
  );
  console.log(
    [...log, ...received]
      .sort()
      .map((line) => line.slice(0, 200))
      .join('\n'),
  );
}
