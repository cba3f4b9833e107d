import { setTimeout as sleep } from 'node:timers/promises';
import { type DeviceRef, holdsDevice, toDeviceRef } from '#/devices/deviceRef';
import type { Effect } from '#/devices/effects/effect';
import { createEffect, createRoutine, createTimer } from './newRecords';
import type { Kind, WholeHome } from './normalizeHome';
import type { Phone } from './phonesOfOneCloud';

type Id = string | number;

interface User {
  name: string;
  phone: Phone;
}

/** A record of a home, as "kind/id". */
const keyOf = (kind: Kind, id: Id) => `${kind}/${id}`;

/** Makes random changes on phones that are offline, and checks later which of them the home lacks. */
export class OfflineChanges {
  /** What each user did, to help explain a failed test. */
  readonly log: string[] = [];
  readonly #pick: <T>(list: readonly T[]) => T;
  /** The new records, with names that nothing else has. */
  readonly #created: { kind: Kind; name: string }[] = [];
  /** The keys of removed records. */
  readonly #removed = new Set<string>();
  /** The names that each record was given, by the record's key. */
  readonly #names = new Map<string, string[]>();
  /** The rooms that each device was moved to, by the device's id. */
  readonly #rooms = new Map<string, string[]>();
  /** The devices that were added to a group, or taken out of it. */
  readonly #memberships: { groupId: string; deviceId: string; isMember: boolean }[] = [];

  /** @param random Returns a number from 0 up to, but not including, 1. It decides which records are changed. */
  constructor(random: () => number) {
    this.#pick = (list) => list[Math.floor(random() * list.length)]!;
  }

  pickDevice({ phone }: User): DeviceRef {
    return toDeviceRef(this.#pick(phone.devices()));
  }

  /** Renames a record of each kind that can be changed without the cloud. */
  renameRecords({ phone: { store, ...phone }, name: user }: User): void {
    const { rooms, deviceGroups, routines, timers } = store.getState();
    const rename = <R extends { id: Id }>(kind: Kind, record: R): R & { name: string } => {
      const name = `${user} ${kind}`;
      addTo(this.#names, keyOf(kind, record.id), name);
      this.log.push(`${user} renames ${keyOf(kind, record.id)} to "${name}"`);
      return { ...record, name };
    };
    const room = rename('rooms', this.#pick(rooms.list));
    store.dispatch(phone.roomActions.updateRoom(room));
    const group = rename('deviceGroups', this.#pick(deviceGroups.list));
    store.dispatch(phone.deviceGroupActions.updateDeviceGroup(group));
    const routine = rename('routines', this.#pick(Object.values(routines)));
    store.dispatch(phone.routineActions.updateRoutine(routine));
    const timer = rename('timers', this.#pick(Object.values(timers)));
    store.dispatch(phone.timerActions.updateTimer(timer));
    const { localDeviceId } = this.#pick(phone.devices());
    const { name } = rename('devices', { id: localDeviceId });
    store.dispatch(phone.deviceActions.updateDevice({ localDeviceId, name }));
  }

  moveToOtherRoom({ phone: { store, roomActions }, name: user }: User, device: DeviceRef): void {
    const rooms = store.getState().rooms.list;
    const from = rooms.find((room) => holdsDevice(room, device.localDeviceId));
    const to = this.#pick(rooms.filter((room) => room !== from));
    if (from) store.dispatch(roomActions.removeDeviceFromRoom({ id: from.id, device }));
    store.dispatch(roomActions.addDeviceToRoom({ id: to.id, device }));
    addTo(this.#rooms, device.localDeviceId, to.id);
    this.log.push(`${user} moves ${device.localDeviceId} to ${keyOf('rooms', to.id)}`);
  }

  /** Adds a device to a random group, or takes it out if the group has it already. */
  addToGroupOrTakeOut({ phone: { store, deviceGroupActions }, name: user }: User, device: DeviceRef): void {
    const group = this.#pick(store.getState().deviceGroups.list);
    const isMember = !holdsDevice(group, device.localDeviceId);
    const others = group.devices.filter(({ localDeviceId }) => localDeviceId !== device.localDeviceId);
    const members = isMember ? [...others, device] : others;
    store.dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices: members }));
    this.#memberships.push({ groupId: group.id, deviceId: device.localDeviceId, isMember });
    this.log.push(
      `${user} ${isMember ? 'adds' : 'removes'} ${device.localDeviceId} ${isMember ? 'to' : 'from'} ${keyOf('deviceGroups', group.id)}`,
    );
  }

  /** Removes a room, a group, a routine and a timer. */
  removeRecords({ phone: { store, ...phone }, name: user }: User): void {
    const { rooms, deviceGroups, routines, timers } = store.getState();
    const remove = <I extends Id>(kind: Kind, records: readonly { id: I }[]): I => {
      const { id } = this.#pick(records);
      this.#removed.add(keyOf(kind, id));
      this.log.push(`${user} removes ${keyOf(kind, id)}`);
      return id;
    };
    store.dispatch(phone.roomActions.removeRoom(remove('rooms', rooms.list)));
    store.dispatch(phone.deviceGroupActions.removeDeviceGroup(remove('deviceGroups', deviceGroups.list)));
    store.dispatch(phone.routineActions.deleteRoutine(remove('routines', Object.values(routines))));
    store.dispatch(phone.timerActions.deleteTimer(remove('timers', Object.values(timers))));
  }

  /** Creates a room, a group, and a routine and a timer for the device. */
  createRecords({ phone: { store, ...phone }, name: user }: User, { localDeviceId: lamp }: DeviceRef): void {
    const name = `${user} new`;
    for (const kind of ['rooms', 'deviceGroups', 'routines', 'timers'] as const)
      this.#created.push({ kind, name });
    this.log.push(`${user} creates a room, a group, a routine and a timer with the name "${name}"`);
    phone.addRoom(name);
    store.dispatch(phone.deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices: [] }));
    const routine = createRoutine({ id: phone.findFreeNumber('routines'), name, lamp });
    store.dispatch(phone.routineActions.addRoutine(routine));
    const timer = createTimer({ id: phone.findFreeNumber('timers'), name, lamp });
    store.dispatch(phone.timerActions.addTimer(timer));
  }

  /** Creates an automation and an effect, and retries until the cloud has saved both. */
  async createAutomationAndEffect({ phone, name: user }: User): Promise<void> {
    this.#created.push({ kind: 'automations', name: user }, { kind: 'effects', name: user });
    await retry(() => phone.addAutomation(user).then(() => true));
    let effect: Effect | undefined;
    await retry(() =>
      phone.changeEffects((effects) => {
        // Another phone's effect may have got the number of the first attempt by now. The app's form handles this in
        // the same way.
        const holder = effects.find(({ id }) => id === effect?.id);
        if (!effect || (holder && holder.label !== user))
          effect = createEffect(phone.findFreeNumber('effects'), user);
        return effect;
      }),
    );
  }

  /**
   * Returns a sentence for each change that the home lacks. If two users have changed the same field, either change may
   * win.
   */
  findLost(home: WholeHome): string[] {
    const find = (key: string) => {
      const [kind, id] = key.split('/') as [Kind, string];
      return home[kind].find((record) => String(record.id ?? record.localDeviceId) === id);
    };
    const faults: string[] = [];

    for (const { kind, name } of this.#created) {
      const { length } = home[kind].filter((record) => (record.name ?? record.label) === name);
      if (length !== 1) faults.push(`${length} of the ${kind} have the name of the new one, "${name}"`);
    }
    for (const key of this.#removed) {
      // The number of a removed record may belong to a new one by now.
      const isNew = String(find(key)?.name).endsWith(' new');
      if (find(key) && !isNew) faults.push(`${key} is back`);
    }
    for (const [key, names] of this.#names) {
      const name = find(key)?.name as string;
      if (!this.#removed.has(key) && !names.includes(name))
        faults.push(`${key} has the name "${name}" instead of "${names.join('" or "')}"`);
    }
    for (const [deviceId, targets] of this.#rooms) {
      const rooms = home.rooms.filter(({ devices }) => (devices as string[]).includes(deviceId));
      const isRoomGone = targets.some((id) => this.#removed.has(keyOf('rooms', id)));
      if (rooms.length > 1) faults.push(`${deviceId} is in ${rooms.length} rooms`);
      if (!isRoomGone && !targets.includes(rooms[0]?.id as string))
        faults.push(`${deviceId} is in the room ${rooms[0]?.id} instead of ${targets.join(' or ')}`);
    }
    return [...faults, ...this.#findWrongGroups(find)];
  }

  #findWrongGroups(find: (key: string) => Record<string, unknown> | undefined): string[] {
    // If a device was added to a group and taken out of it, the last change is right.
    const latest = new Map(
      this.#memberships.map((change) => [`${change.groupId}/${change.deviceId}`, change]),
    );
    return [...latest.values()].flatMap(({ groupId, deviceId, isMember }) => {
      const group = find(keyOf('deviceGroups', groupId));
      if (!group || (group.devices as string[]).includes(deviceId) === isMember) return [];
      return `${deviceId} ${isMember ? 'is missing in' : 'is still in'} the group ${groupId}`;
    });
  }
}

function addTo(map: Map<string, string[]>, key: string, value: string): void {
  map.set(key, [...(map.get(key) ?? []), value]);
}

/** Repeats a save once a second until it succeeds. */
async function retry(save: () => Promise<boolean>): Promise<void> {
  while (!(await save().catch(() => false))) await sleep(1000);
}
