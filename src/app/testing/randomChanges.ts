/*
 * Turns a text into a repeatable series of random decisions, and offers the changes that simulated
 * users can make with them. A caller creates one set of choices and passes it to entries of
 * `randomChanges`, which pick records by name and call the user's methods. All decisions of a set
 * draw from one random sequence, so an added or reordered draw shifts the later ones. Chosen and
 * created names collect in the shared `names`.
 */
import { lampTask } from '#/control/testing/schedules';
import { createRandom } from '#/core/testing/createRandom';
import { toDeviceRef } from '#/devices/deviceRef';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import type { HomeUser } from './createHomeUser';

export type Choices = ReturnType<typeof createChoices>;

/** Makes random choices. The same text always gives the same ones. */
export function createChoices(text: string) {
  // The order of the letters counts. For "a" (code 97), `seed` becomes 1 * 48,271 + 97 = 48,368,
  // and `createRandom` gets 48,369. The remainder keeps `seed` small enough for the next product
  // to stay an exact integer.
  let seed = 1;
  for (const letter of text) seed = (seed * 48_271 + letter.charCodeAt(0)) % 2_147_483_646;
  const random = createRandom(1 + seed);
  // The list must not be empty, or the result is undefined despite its type.
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  /** The names of all records that have been chosen or created. */
  const names: string[] = [];
  return {
    chance: (share: number): boolean => random() < share,
    between: (least: number, most: number): number => least + (most - least) * random(),
    /** Returns a whole number from 1 to `most`. */
    number: (most: number): number => 1 + Math.floor(random() * most),
    pick,
    names,
    /** Returns a name that nothing else has. */
    newName(): string {
      // The count is read before the push, and each push raises it, so no number repeats: after
      // three entries, the new name ends in 3. Chosen records count too.
      names.push(`new in ${text}, ${names.length}`);
      return names.at(-1)!;
    },
    /** Calls `change` with the name of one of these records. Does nothing if there are none. */
    changeOne<R>(records: readonly string[], change: (name: string) => R): R | undefined {
      if (records.length === 0) return undefined;
      // `change` gets the chosen name even if it then adds names itself, as `renameRoom` does.
      names.push(pick(records));
      return change(names.at(-1)!);
    },
  };
}

const LONGER_THAN_ANY_TEST = 3 * 3_600_000;

/**
 * Needs a home with at least one lamp, because `pick` finds nothing in an empty list.
 */
function dimAnyLamp(user: HomeUser, { pick, number }: Choices) {
  const lamps = user
    .devices()
    .map(user.device)
    .filter(({ productId }) => productId.includes('.lighting.'));
  return lampTask([pick(lamps).localDeviceId], number(99));
}

/**
 * Changes that users make at random. If a change returns a promise, the phone only shows it once the cloud or a device has
 * accepted it.
 */
export const randomChanges: Record<string, (user: HomeUser, choices: Choices) => unknown> = {
  addRoom: (user, { newName }) => user.addRoom(newName()),
  renameRoom: (user, { changeOne, newName }) =>
    changeOne(user.rooms(), (room) => user.renameRoom(room, newName())),
  // The method is called without `user` in front of it, so it must not depend on `this`.
  removeRoom: (user, { changeOne }) => changeOne(user.rooms(), user.removeRoom),
  // The device is drawn inside the callback, so nothing is drawn if there are no rooms. Only the
  // room gets into `names`.
  moveDevice: (user, { changeOne, pick }) =>
    changeOne(user.rooms(), (room) => user.moveToRoom(pick(user.devices()), room)),
  renameDevice: (user, { changeOne, newName }) =>
    changeOne(user.devices(), (device) => user.renameDevice(device, newName())),

  addGroup: (user, { newName }) => user.addGroup(newName()),
  chooseMembers: (user, { changeOne, chance }) =>
    changeOne(user.groups(), (group) => {
      // Each device is drawn separately, so a group can end up with no members at all.
      const members = user.devices().filter(() => chance(0.5));
      user.changeGroup(group, { devices: members.map((name) => toDeviceRef(user.device(name))) });
    }),
  removeGroup: (user, { changeOne }) => changeOne(user.groups(), user.removeGroup),

  addRoutine: (user, choices) => user.addRoutine(choices.newName(), { tasks: [dimAnyLamp(user, choices)] }),
  changeTask: (user, choices) =>
    choices.changeOne(user.routines(), (routine) =>
      user.changeRoutine(routine, { tasks: [dimAnyLamp(user, choices)] }),
    ),
  // `number` starts at 1, so neither the hour nor the minute is ever 0.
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
    changeOne(user.timers(), (timer) => user.startTimer(timer, LONGER_THAN_ANY_TEST)),
  stopTimer: (user, { changeOne }) => changeOne(user.timers(), user.stopTimer),

  addAutomation: (user, { newName }) => user.addAutomation(newName()),
  // The new name makes this list differ from the one it replaces.
  changeCondition: (user, { changeOne, newName }) =>
    changeOne(user.automations(), (automation) =>
      user.changeAutomation(automation, { conditions: [{ name: newName(), device: { entityInfo: [] } }] }),
    ),
  changeAction: (user, { changeOne, newName }) =>
    changeOne(user.automations(), (automation) =>
      user.changeAutomation(automation, { actions: [{ name: newName(), entityInfo: [] }] }),
    ),
  removeAutomation: (user, { changeOne }) => changeOne(user.automations(), user.removeAutomation),

  addEffect: (user, { newName }) => user.addEffect(newName()),
  changeColors: (user, { changeOne, newName }) =>
    changeOne(user.effects(), (effect) => user.changeEffect(effect, { colors: [newName()] })),
  changeIcon: (user, { changeOne, newName }) =>
    changeOne(user.effects(), (effect) => user.changeEffect(effect, { icon: newName() })),
  removeEffect: (user, { changeOne }) => changeOne(user.effects(), user.removeEffect),

  // Gives ports from 60,001 to 60,999.
  changeMusicPort: (user, { number }) =>
    user.dispatch(musicSyncActions.updateNetworkState({ broadcastPort: 60_000 + number(999) })),
};
