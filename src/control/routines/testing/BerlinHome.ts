import { deviceActions } from '#/devices/devicesSlice';
import type { TestDevice } from '../../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../../testing/schedules';
import { AppStage } from './AppStage';
import { parseTime, readTime } from './readTime';
import { BERLIN } from './timeZones';
import { createRoutine, editRoutine } from './userRoutines';

/** A home in Berlin in June, with a routine for two lamps. */
export class BerlinHome extends AppStage {
  readonly #olderLamp = this.app.addDevice('older', { hardwareRevision: '1', timezone: BERLIN });
  readonly #newerLamp = this.app.addDevice('newer', { hardwareRevision: '3' });
  #routine = createWakeupRoutine(['older', 'newer'], { id: 201 });

  async userAddsRoutine(time: string): Promise<void> {
    this.#routine = createRoutine({ ...this.#routine, ...parseTime(time) });
    await this.app.untilAnswered();
  }

  async userChangesRoutine({ to }: { to: string }): Promise<void> {
    this.#routine = editRoutine(this.#routine, parseTime(to));
    await this.app.untilAnswered();
  }

  /**
   * An old version of the app on a phone in Bogotá sends the routine to the older lamp. It takes the routine's time for
   * a time in Bogotá, and reports that.
   */
  oldAppInBogotaSendsRoutine({ inUtc }: { inUtc: string }): void {
    this.#olderLamp.fillSlot(201, wakeupRoutineCommands(parseTime(inUtc)));
    const routineClocks = { 201: { timeZone: 'America/Bogota', utcOffset: -5 * 60 } };
    this.app.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'older', routineClocks }));
  }

  /** Returns the time at which the older lamp runs the routine, in UTC. */
  timeOnOlderLamp(): string {
    return readOnlyTime(this.#olderLamp);
  }

  /** Returns the time at which the newer lamp runs the routine, in local time. */
  timeOnNewerLamp(): string {
    return readOnlyTime(this.#newerLamp);
  }
}

function readOnlyTime({ stored }: TestDevice): string {
  const { 201: commands = '', ...others } = stored;
  if (Object.keys(others).length > 0) throw new Error('The lamp has more than one routine');
  return readTime(commands);
}
