import { type DeviceRef, toDeviceRef } from '#/devices/deviceRef';
import type { Effect } from '#/devices/effects/effect';
import { routine, timer } from './newRecords';
import type { Phone } from './phonesOfOneCloud';
import type { Kind } from './tidyHome';
import { account } from './wholeHome';

/** Gives the account four rooms, groups, routines and timers, so that three phones often meet at one. */
export function furnish(): void {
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

/** What the phones have done; a record is named "kind/id". */
export const deeds = {
  /** Under names that nothing else has. */
  made: [] as [Kind, string][],
  removed: new Set<string>(),
  /** By record, the names that it was given. */
  renamed: new Map<string, string[]>(),
  /** By device, the rooms that it was moved to. */
  moved: new Map<string, string[]>(),
  /** By group and device, whether it was ticked. */
  ticked: new Map<string, boolean>(),
};

const note = (map: Map<string, string[]>, key: string, value: string) =>
  map.set(key, [...(map.get(key) ?? []), value]);

/** Makes, changes, moves and removes one of everything that needs no cloud. */
export function changeEverything(phone: Phone, who: string, pick: <T>(list: readonly T[]) => T): void {
  const { store, roomActions, deviceGroupActions, routineActions, timerActions, deviceActions } = phone;
  const { dispatch } = store;
  const rooms = () => store.getState().rooms.list;
  const groups = () => store.getState().deviceGroups.list;
  const routines = () => Object.values(store.getState().routines);
  const timers = () => Object.values(store.getState().timers);
  const rename = <R extends { id: string | number }>(kind: Kind, record: R): R & { name: string } => {
    note(deeds.renamed, `${kind}/${record.id}`, `${who} ${kind}`);
    return { ...record, name: `${who} ${kind}` };
  };
  const remove = <R extends { id: string | number }>(kind: Kind, { id }: R): R['id'] => {
    deeds.removed.add(`${kind}/${id}`);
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
  note(deeds.moved, device.localDeviceId, to.id);

  const group = pick(groups());
  const others = group.devices.filter((member) => member.localDeviceId !== device.localDeviceId);
  const devices = isMember(group) ? others : [...others, device];
  deeds.ticked.set(`${group.id}/${device.localDeviceId}`, !isMember(group));
  dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices }));

  dispatch(roomActions.removeRoom(remove('rooms', pick(rooms()))));
  dispatch(deviceGroupActions.removeDeviceGroup(remove('deviceGroups', pick(groups()))));
  dispatch(routineActions.deleteRoutine(remove('routines', pick(routines()))));
  dispatch(timerActions.deleteTimer(remove('timers', pick(timers()))));

  const name = `${who} new`;
  for (const kind of ['rooms', 'deviceGroups', 'routines', 'timers'] as const) deeds.made.push([kind, name]);
  phone.addRoom(name);
  dispatch(deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices: [] }));
  dispatch(routineActions.addRoutine(routine(phone.findFreeNumber('routines'), name, localDeviceId)));
  dispatch(timerActions.addTimer(timer(phone.findFreeNumber('timers'), name, localDeviceId)));
}

/** Saves what only the cloud can take, as often as it needs. */
export async function saveWithCloud(phone: Phone, who: string, wait: () => Promise<unknown>): Promise<void> {
  deeds.made.push(['automations', who], ['effects', who]);
  const automation = { id: who, name: who, isEnabled: true, triggers: [], actions: [], conditions: [] };
  let effect: Effect | undefined;
  const tasks = [
    () => phone.saveAutomation(who, () => automation).then(() => true),
    () =>
      phone.changeEffects((effects) => {
        // As the form does: the number of the first try may be somebody else's by now.
        const holder = effects.find(({ id }) => id === effect?.id);
        if (!effect || (holder && holder.label !== who))
          effect = { id: phone.findFreeNumber('effects'), label: who, colors: ['#ff0000'], commands: who };
        return effect;
      }),
  ];
  for (const save of tasks) while (!(await save().catch(() => false))) await wait();
}
