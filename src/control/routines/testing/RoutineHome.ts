import { expect } from 'vitest';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { mapEntries } from '#/core/mapEntries';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../../testing/schedules';
import { RoutineQueueWorker } from '../RoutineQueueWorker';
import { routineCommands } from '../routineCommands';
import { forgetUserChanges, queueCheck, readQueue } from '../slotQueue';
import { AppStage } from './AppStage';
import { letCloudReturn } from './cloudOfTest';
import { noteUnsavedChange } from './noteUnsavedChange';
import { parseTime, readTime } from './readTime';
import { startRoutineCheck } from './startRoutineCheck';
import { createRoutine, editRoutine, removeRoutine } from './userRoutines';

/** A home with one lamp. Tests name its routines by their times, such as "06:30". */
export class RoutineHome extends AppStage {
  protected readonly lamp: TestDevice;
  /** The number of each routine, by its time. Lamps store a routine in the slot with its number. */
  protected readonly numbers = new Map<string, number>();

  /** By default, the lamp has room for 12 routines. */
  constructor({ roomFor = 12 } = {}) {
    super();
    this.lamp = this.app.addDevice('lamp', { cloudDeviceId: 'cloud-lamp', slotCount: roomFor });
  }

  /** Returns the times of the routines on the lamp. */
  routinesOnLamp(): string[] {
    return Object.values(this.numberedRoutinesOnLamp());
  }

  /** Returns the times of the routines on the lamp, by their numbers. */
  numberedRoutinesOnLamp(): Record<number, string> {
    const slots = mapEntries(this.lamp.stored, readTime);
    for (const [id, time] of Object.entries(slots)) expect(Number(id)).toBe(this.numbers.get(time));
    return slots;
  }

  /** Whether the app still has to change any routines on the lamp. */
  hasWorkLeft(): boolean {
    return readQueue('lamp').length > 0;
  }

  /** Returns how often the lamp has received this routine since the start or the last call. */
  countDeliveries(time: string): number {
    const put = `put ${this.numbers.get(time)}`;
    return this.lamp.takeCommands().filter((command) => command === put).length;
  }

  lampGoesOutOfReach(): void {
    this.app.connect(this.lamp, { status: 'unreachable' });
  }

  /** The lamp has time to answer, but nothing is retried yet. */
  async lampComesBack(): Promise<void> {
    this.app.connect(this.lamp);
    await this.app.untilAnswered();
  }

  userRenamesLamp(): void {
    this.app.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name: 'Hall' }));
  }

  /** If the routine isn't saved in the cloud yet, other phones don't know it. */
  async userAddsRoutine(time: string, { savedInCloud = true } = {}): Promise<void> {
    const { id } = createRoutine(this.routine(time));
    if (!savedInCloud) noteUnsavedChange('routines', id, 'new');
    await this.app.untilAnswered();
  }

  userChangesRoutine({ from, to }: { from: string; to: string }): void {
    editRoutine(this.routine(from), this.changed({ from, to }));
  }

  /** If the removal isn't saved in the cloud yet, other phones still have the routine. */
  userRemovesRoutine(time: string, { savedInCloud = true } = {}): void {
    const routine = this.routine(time);
    removeRoutine(routine);
    if (!savedInCloud) noteUnsavedChange('routines', routine.id, 'removed');
  }

  /** Sets which routines the app finds when it next reads the cloud. Also ends an outage of the cloud. */
  cloudLists(times: string[]): void {
    letCloudReturn({ routines: times.map((time) => this.routine(time)) });
  }

  /** The app reads the cloud, and finds these routines. After that, the cloud has no further news. */
  async appFindsInCloud(times: string[]): Promise<void> {
    this.cloudLists(times);
    await homeSync.run();
    this.cloudComesBack();
  }

  /** Closes the app, and starts it again. It only remembers what it has stored. */
  appRestarts(): void {
    this.worker.stop();
    forgetUserChanges();
    this.worker = new RoutineQueueWorker();
    this.appChecksAllRoutines();
  }

  /** The app begins to compare all routines with those on the lamp, as after each start. */
  appChecksAllRoutines(): void {
    startRoutineCheck(this.lamp);
  }

  /** The app begins to check only whether the lamp should have this routine. */
  appChecksRoutine(time: string): void {
    queueCheck('lamp', this.numbers.get(time)!);
  }

  /** The app requests the list of the lamp's routines. Fails if the lamp has others than these. */
  async appFindsOnLamp(times: string[]): Promise<void> {
    void routineCommands.fetchRoutineInfoList('lamp');
    await this.app.untilAnswered();
    expect(this.routinesOnLamp()).toEqual(times);
  }

  /** Sends a routine to the lamp. Neither the cloud nor the app knows of that yet. */
  otherPhoneSendsRoutine(time: string): void {
    const { id, hour, minute } = this.routine(time);
    this.lamp.fillSlot(id, wakeupRoutineCommands({ hour, minute }));
  }

  /** Sends a routine to the lamp a moment before the lamp gets the app's next one. */
  otherPhoneIsFasterWith(time: string): void {
    this.lamp.onNext('put', () => this.otherPhoneSendsRoutine(time));
  }

  otherPhoneDeletesRoutine(time: string): void {
    this.lamp.clearSlot(this.numbers.get(time)!);
  }

  /** Returns the routine for this time. The first one has the number 201. */
  protected routine(time: string): Routine {
    const id = this.numbers.get(time) ?? 201 + this.numbers.size;
    this.numbers.set(time, id);
    return createWakeupRoutine(['lamp'], { id, ...parseTime(time) });
  }

  /** The changed routine keeps its number. */
  protected changed({ from, to }: { from: string; to: string }): { hour: number; minute: number } {
    this.numbers.set(to, this.numbers.get(from)!);
    return parseTime(to);
  }
}
