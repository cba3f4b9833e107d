import { expect, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { saveTask } from '#/effects/testing/choose';
import {
  button,
  EmptyScreen,
  openScreen,
  openScreenParams,
  showScreens,
} from '#/effects/testing/showScreens';
import { takeRoutineChanges } from '../../testing/takeRoutineChanges';
import { AddNewRoutineScreen } from '../AddNewRoutineScreen';
import { EditRoutinesScreen } from '../EditRoutinesScreen';

/** Opens a home without devices. Its screens are those on which users create and edit a routine. */
export async function openRoutineHome() {
  const home = openTestControls();
  await showScreens(home, {
    [Route.ROUTINES]: EmptyScreen,
    [ModalRoute.ADD_ROUTINE]: AddNewRoutineScreen,
    [ModalRoute.EDIT_ROUTINES]: EditRoutinesScreen,
    [ModalRoute.EDIT_TASK]: EmptyScreen,
  });

  /** Stores a routine and opens its form. After a change, the form waits for this number of devices. */
  function openForm(routine: Routine, { deviceCount }: { deviceCount: number }) {
    home.store.dispatch(routineActions.addRoutine(routine));
    navigate(ModalRoute.EDIT_ROUTINES, { routineId: routine.id, deviceCount });
  }

  return {
    nameField: page.getByLabelText('Name'),
    saveButton: button('Save routine'),

    addLamps(...ids: string[]) {
      for (const id of ids) home.addDevice(id, {}, { onboardingComplete: true });
    },
    addPurifier(id: string) {
      home.addDevice(id, {}, { onboardingComplete: true, productId: ProductIds.AIR_PUVRA });
    },
    loseConnectionTo(lamp: string) {
      home.connect(lamp, { status: 'unreachable' });
    },
    otherPhoneRemovesDevice(id: string) {
      home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices[id]!));
    },

    /** Opens the form of a new routine. */
    openNewRoutine() {
      navigate(ModalRoute.ADD_ROUTINE);
    },
    /** Fills in the form of a new routine, which will switch these lamps on. */
    async fillIn({ name, day, lamps }: { name: string; day: string; lamps: string[] }) {
      await userEvent.fill(page.getByLabelText('Name'), name);
      await userEvent.click(button(day));
      await this.addTask(lampTask(lamps));
    },
    /** Stores a routine and opens its form. To save time, the form doesn't wait for devices after a change. */
    openRoutine: (routine: Routine) => openForm(routine, { deviceCount: 0 }),
    /** Adds this number of lamps and a routine for them, and opens its form. */
    openRoutineForLamps(count: number) {
      const lamps = Array.from({ length: count }, (_, index) => `lamp ${index + 1}`);
      this.addLamps(...lamps);
      openForm(createWakeupRoutine(lamps), { deviceCount: count });
    },

    async openNewTask() {
      await userEvent.click(button('Add new task'));
      await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
    },
    async addTask(task: ScheduleTask) {
      await this.openNewTask();
      saveTask(task);
    },
    /** Opens the task that shows this text. */
    async openTask(text: string) {
      await userEvent.click(button(new RegExp(text)));
      await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
    },
    /** Saves the open task with these values. */
    saveTask,
    /** Returns the devices for which the open task can't be, because they have another one. */
    getDevicesWithTask: () => (openScreenParams() as { alreadyTaskedDevices: string[] }).alreadyTaskedDevices,
    /** Waits until the form shows this number of devices that don't have a task yet. */
    async untilFormShowsAvailableDevices(count: number) {
      await expect.element(page.getByText(`Available devices: ${count}`)).toBeVisible();
    },

    async save() {
      await userEvent.click(button('Save routine'));
      await expect.poll(openScreen).toBe(Route.ROUTINES);
    },

    async removeRoutine() {
      await userEvent.click(button('Remove'));
      await userEvent.click(button('Yes'));
    },

    otherPhoneSaves(routine: Routine) {
      home.store.dispatch(routineActions.addRoutine(routine));
    },
    /** Receives routines with these ids from the cloud, whose tasks are in a format that this app can't read. */
    receiveRoutinesOfNewerApp(ids: number[]) {
      const receive = (routines: object[]) => keepLeftOut('token', readSettingsPart('token', { routines }));
      receive(ids.map((id) => ({ id, tasks: 'in a new format' })));
      onTestFinished(() => receive([]));
    },
    /** Waits until the form has a task with this text. */
    async untilFormHasTask(text: string) {
      await expect.element(page.getByText(new RegExp(text))).toBeInTheDocument();
    },

    /** Returns a routine as the phone has stored it. */
    getStored: ({ id }: Routine) => home.store.getState().routines[id],
    /** Returns all routines that the phone has stored, by their ids. */
    getAllStored: () => home.store.getState().routines,

    expectNothingSentToLamps() {
      expect(home.takeSent()).toEqual([]);
    },

    /** Returns how routines on lamps have changed since the last call, such as "stored on lamp". */
    takeChangesOnLamps: () =>
      takeRoutineChanges(home).filter((change) => /^(deleted from|stored on) /.test(change)),

    /** Returns the ids of the routines that the phone will send to a lamp as soon as it can. */
    getPendingRoutines: (lamp: string) => home.store.getState().devices[lamp]?.routinesRequireUpdate,
  };
}

export type RoutineHome = Awaited<ReturnType<typeof openRoutineHome>>;
