import { toDeviceRef } from '#/devices/deviceRef';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Choices } from './choices';
import { room, routine, timer } from './firstHome';
import type { VirtualPhone } from './startVirtualPhone';

type Deed = (app: VirtualPhone['app'], choices: Choices) => void;

const change =
  (edit: (choices: Choices, routine: Routine) => Partial<Routine>): Deed =>
  ({ getState, dispatch, getRoutines, routineActions }, choices) => {
    const chosen = choices.pick(getRoutines(getState()));
    if (chosen) dispatch(routineActions.updateRoutine({ ...chosen, ...edit(choices, chosen) }));
  };

/** What users do to their home. Two who do it at once often mean the same thing. */
export const deeds: Record<string, Deed> = {
  addRoom({ dispatch, roomActions }, { fresh }) {
    const name = fresh();
    dispatch(roomActions.addRoom(room(name, name)));
  },
  renameRoom({ getState, dispatch, getRooms, roomActions }, { pick, fresh }) {
    const chosen = pick(getRooms(getState()));
    if (chosen) dispatch(roomActions.updateRoom({ ...chosen, name: fresh() }));
  },
  removeRoom({ getState, dispatch, getRooms, roomActions }, { pick, chance }) {
    const chosen = pick(getRooms(getState()));
    if (chosen && chance(0.5)) dispatch(roomActions.removeRoom(chosen.id));
  },
  moveDevice({ getState, dispatch, getRooms, getDeviceList, roomActions }, { pick }) {
    const device = toDeviceRef(pick(getDeviceList(getState()))!);
    const rooms = getRooms(getState());
    const from = rooms.find(({ devices }) =>
      devices.some(({ localDeviceId }) => localDeviceId === device.localDeviceId),
    );
    const to = pick(rooms.filter((each) => each !== from));
    if (!to) return;
    if (from) dispatch(roomActions.removeDeviceFromRoom({ id: from.id, device }));
    dispatch(roomActions.addDeviceToRoom({ id: to.id, device }));
  },
  renameDevice({ getState, dispatch, getDeviceList, deviceActions }, { pick, fresh }) {
    const { localDeviceId } = pick(getDeviceList(getState()))!;
    dispatch(deviceActions.updateDevice({ localDeviceId, name: fresh() }));
  },
  addRoutine({ dispatch, routineActions, findFreeNumber }, { fresh, number }) {
    dispatch(routineActions.addRoutine(routine(findFreeNumber('routines'), fresh(), number() % 24)));
  },
  setHour: change(({ number }) => ({ hour: number() % 24 })),
  toggle: change((_, { isEnabled }) => ({ isEnabled: !isEnabled })),
  removeRoutine({ getState, dispatch, getRoutines, routineActions }, { pick, chance }) {
    const chosen = pick(getRoutines(getState()));
    if (chosen && chance(0.5)) dispatch(routineActions.deleteRoutine(chosen.id));
  },
  addTimer({ dispatch, timerActions, findFreeNumber }, { fresh }) {
    dispatch(timerActions.addTimer(timer(findFreeNumber('timers'), fresh())));
  },
};
