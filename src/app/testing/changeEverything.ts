import { type DeviceRef, toDeviceRef } from '#/devices/deviceRef';
import type { Effect } from '#/devices/effects/effect';
import { routine, timer } from './newRecords';
import type { Kind } from './normalizeHome';
import type { Phone } from './phonesOfOneCloud';
import { account } from './wholeHome';

/** Gives the account only four rooms, groups, routines and timers, so that three phones often change the same one. */
export function addSharedRecords(): void {
  const { settings } = account();
  const members = settings.devices.map(toDeviceRef);
  const four = [0, 1, 2, 3];
  Object.assign(settings, {
    rooms: four.map((index) => ({
      id: `room${index}`,
      name: `Room ${index}`,
      icon: 'room_kitchen',
      type: 'room',
      devices: members.slice(2 * index, 2 * index + 2),
    })),
    deviceGroups: four.map((index) => ({
      id: `group${index}`,
      name: `Group ${index}`,
      type: 'group',
      devices: members.slice(index, index + 3),
    })),
    routines: four.map((index) => routine(201 + index, `Routine ${index}`, members[index]!.localDeviceId)),
    timers: four.map((index) => timer(1 + index, `Timer ${index}`, members[index]!.localDeviceId)),
  });
}

/** All changes that the phones have made so far. Records are identified by "kind/id". */
export const changes = {
  /** The new records, with names that nothing else has. */
  created: [] as [Kind, string][],
  removed: new Set<string>(),
  /** The names that each record was given. */
  renamed: new Map<string, string[]>(),
  /** The rooms that each device was moved to. */
  moved: new Map<string, string[]>(),
  /** Whether a device was added to a group or taken out of it, by group and device. */
  memberships: new Map<string, boolean>(),
};

const addTo = (map: Map<string, string[]>, key: string, value: string) =>
  map.set(key, [...(map.get(key) ?? []), value]);

/** Makes one change of every kind that works without the cloud, each to a random record. */
export function changeEverything(phone: Phone, user: string, pick: <T>(list: readonly T[]) => T): void {
  const { store, roomActions, deviceGroupActions, routineActions, timerActions, deviceActions } = phone;
  const { dispatch } = store;
  const rooms = () => store.getState().rooms.list;
  const groups = () => store.getState().deviceGroups.list;
  const routines = () => Object.values(store.getState().routines);
  const timers = () => Object.values(store.getState().timers);
  const rename = <R extends { id: string | number }>(kind: Kind, record: R): R & { name: string } => {
    addTo(changes.renamed, `${kind}/${record.id}`, `${user} ${kind}`);
    return { ...record, name: `${user} ${kind}` };
  };
  const remove = <R extends { id: string | number }>(kind: Kind, { id }: R): R['id'] => {
    changes.removed.add(`${kind}/${id}`);
    return id;
  };

  dispatch(roomActions.updateRoom(rename('rooms', pick(rooms()))));
  dispatch(deviceGroupActions.updateDeviceGroup(rename('deviceGroups', pick(groups()))));
  dispatch(routineActions.updateRoutine(rename('routines', pick(routines()))));
  dispatch(timerActions.updateTimer(rename('timers', pick(timers()))));
  const { localDeviceId } = pick(phone.devices());
  const { name: deviceName } = rename('devices', { id: localDeviceId });
  dispatch(deviceActions.updateDevice({ localDeviceId, name: deviceName }));

  const device = toDeviceRef(pick(phone.devices()));
  const isMember = ({ devices }: { devices: DeviceRef[] }) =>
    devices.some((member) => member.localDeviceId === device.localDeviceId);
  const from = rooms().find(isMember);
  const to = pick(rooms().filter((room) => room !== from));
  if (from) dispatch(roomActions.removeDeviceFromRoom({ id: from.id, device }));
  dispatch(roomActions.addDeviceToRoom({ id: to.id, device }));
  addTo(changes.moved, device.localDeviceId, to.id);

  const group = pick(groups());
  const others = group.devices.filter((member) => member.localDeviceId !== device.localDeviceId);
  const devices = isMember(group) ? others : [...others, device];
  changes.memberships.set(`${group.id}/${device.localDeviceId}`, !isMember(group));
  dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices }));

  dispatch(roomActions.removeRoom(remove('rooms', pick(rooms()))));
  dispatch(deviceGroupActions.removeDeviceGroup(remove('deviceGroups', pick(groups()))));
  dispatch(routineActions.deleteRoutine(remove('routines', pick(routines()))));
  dispatch(timerActions.deleteTimer(remove('timers', pick(timers()))));

  const name = `${user} new`;
  for (const kind of ['rooms', 'deviceGroups', 'routines', 'timers'] as const)
    changes.created.push([kind, name]);
  phone.addRoom(name);
  dispatch(deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices: [] }));
  dispatch(routineActions.addRoutine(routine(phone.findFreeNumber('routines'), name, localDeviceId)));
  dispatch(timerActions.addTimer(timer(phone.findFreeNumber('timers'), name, localDeviceId)));
}

/** Creates an automation and an effect, and retries until the cloud has saved both. */
export async function saveWithCloud(phone: Phone, user: string, wait: () => Promise<unknown>): Promise<void> {
  changes.created.push(['automations', user], ['effects', user]);
  const automation = { id: user, name: user, isEnabled: true, triggers: [], actions: [], conditions: [] };
  let effect: Effect | undefined;
  const tasks = [
    () => phone.saveAutomation(user, () => automation).then(() => true),
    () =>
      phone.changeEffects((effects) => {
        // Another phone's effect may have got the number of the first attempt by now. The app's form handles this in
        // the same way.
        const holder = effects.find(({ id }) => id === effect?.id);
        if (!effect || (holder && holder.label !== user))
          effect = { id: phone.findFreeNumber('effects'), label: user, colors: ['#ff0000'], commands: user };
        return effect;
      }),
  ];
  for (const save of tasks) while (!(await save().catch(() => false))) await wait();
}
