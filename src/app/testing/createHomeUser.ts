import type { UnknownAction } from '@reduxjs/toolkit';
import { syncedListNames } from '#/communication/cloud/document/homeLists';
import { hasUnsavedChanges } from '#/communication/cloud/sync/settingsSyncSlice';
import { createTeaTimer, createWakeupRoutine } from '#/control/testing/schedules';
import { type DeviceGroup, deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { holdsDevice, toDeviceRef } from '#/devices/deviceRef';
import { deviceActions, getDeviceList } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { createRoom } from '#/devices/testing/records';
import type { EffectPlan } from '#/effects/changeEffects';
import { createAutomation, createEffect } from './newRecords';

export type HomeUser = Awaited<ReturnType<typeof createHomeUser>>;

/**
 * Returns what the user of the phone that was started last can see and do there. Later, the functions still belong to that
 * phone, unlike what a test gets from `import()`. They change the home as the app's screens do, and identify records by
 * their names.
 */
export async function createHomeUser() {
  // Each phone has modules of its own.
  const { createCloudApi } = await import('#/communication/cloud/api/createCloudApi');
  const { registerDevice } = await import('#/communication/cloud/registerDevice');
  const { findFreeNumber } = await import('#/communication/cloud/sync/freeNumbers');
  const { homeSync } = await import('#/communication/cloud/sync/sharedLists');
  const { removeDevice } = await import('#/control/removeDevice');
  const { routineCommands } = await import('#/control/routines/routineCommands');
  const { saveAutomation } = await import('#/control/saveAutomation');
  const { cloudTime } = await import('#/core/cloudTime');
  const { dispatch, getState } = await import('#/core/store/storeAccess');
  const changes = await import('#/effects/changeEffects');
  const { mergeEffect } = await import('#/effects/mergeEffect');
  const { endTimer, startTimer, stopTimer } = await import('#/schedules/timers/runTimer');

  const device = (name: string) => find(getDeviceList(getState()), name);
  const getFirstDevice = () => getDeviceList(getState())[0]!.localDeviceId;
  const room = (name: string) => find(getState().rooms.list, name);
  const group = (name: string) => find(getState().deviceGroups.list, name);
  const routine = (name: string) => find(getState().routines, name);
  const timer = (name: string) => find(getState().timers, name);
  const automation = (name: string) => find(getState().automations, name);
  const effect = (label: string) => find(getState().effects.list, label);

  function changeEffects(plan: EffectPlan): Promise<boolean> {
    const readAccountToken = () => getState().account.accountToken;
    const api = createCloudApi({
      boundToken: readAccountToken(),
      readAccountToken,
      show: () => {},
      handleLogout: () => {},
    });
    return changes.changeEffects(api, plan);
  }

  return {
    getState,
    dispatch: (...actions: UnknownAction[]): void => actions.forEach(dispatch),

    rooms: () => getState().rooms.list.map(nameOf),
    groups: () => getState().deviceGroups.list.map(nameOf),
    devices: () => getDeviceList(getState()).map(nameOf),
    routines: () => Object.values(getState().routines).map(nameOf),
    timers: () => Object.values(getState().timers).map(nameOf),
    automations: () => Object.values(getState().automations).map(nameOf),
    effects: () => getState().effects.list.map(nameOf),
    /* Records, by their names. These functions throw if there is no such record. */
    device,
    routine,
    timer,
    effect,

    /** Makes the phone read the home from the cloud. Resolves to whether that has worked. */
    readHome: (): Promise<boolean> =>
      homeSync.run().then(
        () => true,
        () => false,
      ),
    /** Resolves once the phone has read the home. */
    untilRead: () => homeSync.untilRead(),
    /** Returns the current time in the cloud, as far as the phone knows it. */
    cloudTime: () => cloudTime(),
    /** Whether the cloud still lacks some of the user's changes. */
    hasUnsavedChanges: () => hasUnsavedChanges(getState(), syncedListNames),

    addRoom: (name: string) => void dispatch(roomActions.addRoom(createRoom(name, []))),
    renameRoom: (name: string, newName: string) =>
      void dispatch(roomActions.updateRoom({ ...room(name), name: newName })),
    removeRoom: (name: string) => void dispatch(roomActions.removeRoom(room(name).id)),
    moveToRoom(deviceName: string, roomName: string): void {
      const member = toDeviceRef(device(deviceName));
      const from = getState().rooms.list.find((each) => holdsDevice(each, member.localDeviceId));
      const to = room(roomName);
      if (from === to) return;
      if (from) dispatch(roomActions.removeDeviceFromRoom({ id: from.id, device: member }));
      dispatch(roomActions.addDeviceToRoom({ id: to.id, device: member }));
    },

    addGroup: (name: string) =>
      void dispatch(deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices: [] })),
    changeGroup: (name: string, fields: Partial<DeviceGroup>) =>
      void dispatch(deviceGroupActions.updateDeviceGroup({ ...group(name), ...fields })),
    removeGroup: (name: string) => void dispatch(deviceGroupActions.removeDeviceGroup(group(name).id)),

    renameDevice(name: string, newName: string): void {
      const { localDeviceId } = device(name);
      dispatch(deviceActions.updateDevice({ localDeviceId, name: newName }));
    },
    removeDevice: (name: string) => removeDevice(device(name)),
    registerDevice,

    /**
     * Adds a routine. By default, it is for the first device, and the app chooses its number. Others are named by `tasks`,
     * such as `[lampTask([lamp.deviceId])]`.
     */
    addRoutine(name: string, fields: Partial<Routine> = {}): void {
      const id = findFreeNumber('routines');
      const added = createWakeupRoutine([getFirstDevice()], { id, name, ...fields });
      dispatch(routineActions.addRoutine(added));
      routineCommands.addRoutineToAllDevices(added, []);
    },
    changeRoutine(name: string, fields: Partial<Routine>): void {
      const before = routine(name);
      const after = { ...before, ...fields };
      dispatch(routineActions.updateRoutine(after));
      routineCommands.updateRoutineOnAllDevices(before, after);
    },
    removeRoutine(name: string): void {
      const removed = routine(name);
      dispatch(routineActions.deleteRoutine(removed.id));
      routineCommands.deleteRoutineFromAllDevices(removed);
    },

    /** Adds a timer for the first device. */
    addTimer(name: string, fields: Partial<Timer> = {}): void {
      const id = findFreeNumber('timers');
      dispatch(timerActions.addTimer(createTeaTimer([getFirstDevice()], { id, name, ...fields })));
    },
    changeTimer: (name: string, fields: Partial<Timer>) =>
      void dispatch(timerActions.updateTimer({ ...timer(name), ...fields })),
    removeTimer: (name: string) => void dispatch(timerActions.deleteTimer(timer(name).id)),
    /** Resolves once the lamps run the timer. */
    startTimer: (name: string, duration: number) => startTimer({ ...timer(name), duration }),
    stopTimer: (name: string) => stopTimer(timer(name)),
    /** Records the end of a timer, as the page with the timers does. */
    endTimer: (name: string) => endTimer(timer(name).id, timer(name).runningUntil!),

    // The phone shows changes of automations and effects only once the cloud has saved them.
    addAutomation: (name: string, fields: Partial<Automation> = {}): Promise<void> =>
      saveAutomation(fields.id ?? name, () => ({ ...createAutomation(name), ...fields })),
    changeAutomation: (name: string, fields: Partial<Automation>): Promise<void> =>
      saveAutomation(automation(name).id, (stored) => stored && { ...stored, ...fields }),
    removeAutomation: (name: string): Promise<void> => saveAutomation(automation(name).id, () => undefined),

    changeEffects,
    addEffect: (label: string, fields: Partial<Effect> = {}): Promise<boolean> =>
      changeEffects(() => ({ ...createEffect(findFreeNumber('effects'), label), ...fields })),
    /** Keeps what others have changed in the meantime, as the app's form does. */
    changeEffect(label: string, fields: Partial<Effect>): Promise<boolean> {
      const opened = effect(label);
      return changeEffects((effects) => mergeEffect(opened.id, opened, { ...opened, ...fields }, effects));
    },
    removeEffect(label: string): Promise<boolean> {
      const { id } = effect(label);
      return changeEffects(() => id);
    },
  } satisfies Record<string, (...given: never[]) => unknown>; // Virtual homes wrap each of these functions.
}

interface Named {
  name?: string;
  /** The name of an effect. */
  label?: string;
}

const nameOf = ({ name, label }: Named): string => name ?? label ?? '';

/** Throws if there is no record with this name. */
function find<T extends Named>(records: readonly T[] | Record<string, T>, name: string): T {
  const found = Object.values(records).find((record) => nameOf(record) === name);
  if (!found) throw new Error(`There is no "${name}" on the phone`);
  return found;
}
