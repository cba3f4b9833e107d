import { routineActions } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../../testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from '../../testing/schedules';
import { queueUserChange } from '../slotQueue';
import { timerCommands } from '../timerCommands';
import { AppStage } from './AppStage';

const lamps = {
  old: { hardwareRevision: '1', firmwareVersion: 'V1.0.0.0' },
  newer: { hardwareRevision: '3' },
};

/** A home with one lamp. The app shows how many slots the lamp still has for routines and timers. */
export class SlotHome extends AppStage {
  readonly #lamp: TestDevice;
  #timer = createTeaTimer(['lamp'], { savedDevices: ['lamp'] });

  /** At first, the app shows the given number of free slots, whatever the lamp has. */
  constructor({ lamp, freeSlots }: { lamp: keyof typeof lamps; freeSlots: number }) {
    super();
    this.#lamp = this.app.addDevice('lamp', { ...lamps[lamp], openSlotCount: freeSlots });
  }

  freeSlotsInApp(): number | undefined {
    return this.app.record('lamp').openSlotCount;
  }

  /** Returns how often the app has asked the lamp for the number of free slots. */
  countQuestions(): number {
    return this.#lamp.received.filter(({ action }) => action === 'count').length;
  }

  async userStartsTimer(): Promise<void> {
    await Promise.all([timerCommands.addTimerToDevice(this.#timer), this.app.untilAnswered()]);
    timerCommands.updateDeviceSlot(this.#timer, 'put');
    await this.app.untilAnswered();
  }

  /** Stops the timer. It may have ended on its lamp a moment before. */
  async userStopsTimer(): Promise<void> {
    await Promise.all([timerCommands.deleteTimerFromDevice(this.#timer), this.app.untilAnswered()]);
    timerCommands.updateDeviceSlot(this.#timer, 'delete');
    await this.app.untilAnswered();
  }

  /** Sets the lamp for the next run of the timer. */
  userChoosesOtherLampForTimer(): void {
    this.#timer = { ...this.#timer, tasks: [lampTask(['other lamp'])] };
  }

  /** Adds a routine with one task for each list of lamps, and waits until the lamp has stored it. */
  async userAddsRoutine({ tasksFor }: { tasksFor: string[][] }): Promise<void> {
    const routine = createWakeupRoutine([], { tasks: tasksFor.map((names) => lampTask(names)) });
    this.app.store.dispatch(routineActions.addRoutine(routine));
    queueUserChange('lamp', routine.id);
    await this.seconds(5);
  }
}
