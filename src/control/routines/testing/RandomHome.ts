import { createRandom } from '#/communication/managers/testing/createRandom';
import { mapEntries } from '#/core/mapEntries';
import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../../testing/openTestHome';
import { createWakeupRoutine, lampTask } from '../../testing/schedules';
import { readQueue } from '../slotQueue';
import { AppStage } from './AppStage';
import { formatTime, readTime } from './readTime';
import { createRoutine, editRoutine, removeRoutine, switchOffRoutine } from './userRoutines';

const lampNames = ['left', 'right'] as const;
type LampName = (typeof lampNames)[number];

export type RandomEvent =
  | `the user ${'adds' | 'changes' | 'switches' | 'removes'} a routine`
  | `a lamp ${'goes out of reach' | 'comes back' | 'ignores commands' | 'refuses commands' | 'doesn’t answer' | 'works again'}`;

/** A home with two lamps, in which random things happen. The same seed always leads to the same events. */
export class RandomHome extends AppStage {
  readonly #random: () => number;
  readonly #lamps = { left: this.app.addDevice('left'), right: this.app.addDevice('right') };
  readonly #effects: Record<RandomEvent, (lamp: TestDevice) => void> = {
    'the user adds a routine': () => this.#addRoutine(),
    'the user changes a routine': (lamp) => this.#changeRoutine(lamp),
    'the user switches a routine': () => this.#switchRoutine(),
    'the user removes a routine': () => this.#removeRoutine(),
    'a lamp goes out of reach': (lamp) => this.app.connect(lamp, { status: 'offline' }),
    'a lamp comes back': (lamp) => this.app.connect(lamp),
    'a lamp ignores commands': (lamp) => lamp.ignore(),
    'a lamp refuses commands': (lamp) => lamp.refuse('Busy'),
    'a lamp doesn’t answer': (lamp) => lamp.loseAnswers(),
    'a lamp works again': (lamp) => lamp.recover(),
  };

  constructor({ seed }: { seed: number }) {
    super();
    this.#random = createRandom(seed);
  }

  /** Lets random events happen, with random pauses. Returns a description of all steps, for failed tests. */
  async letHappen(events: readonly RandomEvent[], { times }: { times: number }): Promise<string> {
    const steps: string[] = [];
    for (let step = 0; step < times; step++) {
      const event = this.#pick(events);
      const lamp = this.#pick(lampNames);
      this.#effects[event](this.#lamps[lamp]);
      // Lamps answer after 5 ms, so the next event may come before or after the answer, or after all retries.
      const pause = this.#pick([0, 0, 3, 7, 50, 5000]);
      await this.app.pass(pause);
      steps.push(`${event} (${lamp}), and ${pause} ms pass`);
    }
    return `The lamps were right before these events:\n${steps.join('\n')}\n`;
  }

  /** All lamps work and are within reach, and the app has a minute to correct them. */
  async allLampsWorkAgain(): Promise<void> {
    for (const lamp of Object.values(this.#lamps)) {
      lamp.recover();
      this.app.connect(lamp);
    }
    await this.minutes(1);
  }

  /** Returns the times of the routines that a lamp has stored, by their numbers. */
  routinesOn(lamp: LampName): Record<number, string> {
    return mapEntries(this.#lamps[lamp].stored, readTime);
  }

  /** Returns the times of the routines that a lamp should have according to the app, by their numbers. */
  routinesInAppFor(lamp: LampName): Record<number, string> {
    const hasLamp = ({ tasks }: Routine) => tasks.some(({ devices }) => devices.includes(lamp));
    const routines = this.#routines().filter((routine) => routine.isEnabled && hasLamp(routine));
    return Object.fromEntries(routines.map((routine) => [routine.id, formatTime(routine)]));
  }

  /** Whether the app still has to change any routines on a lamp. */
  hasWorkLeftFor(lamp: LampName): boolean {
    return readQueue(lamp).length > 0;
  }

  /** Adds a routine for both lamps, but never more than three, so that many events are about the same routine. */
  #addRoutine(): void {
    const routines = this.#routines();
    const id = [201, 202, 203].find((free) => routines.every((routine) => routine.id !== free));
    if (id) createRoutine(createWakeupRoutine([...lampNames], { id, hour: this.#pickHour() }));
  }

  /** Changes the hour and the lamps of a routine. */
  #changeRoutine({ device }: TestDevice): void {
    const routine = this.#pickRoutine();
    if (!routine) return;
    const lamps = this.#random() < 0.5 ? [...lampNames] : [device.localDeviceId];
    editRoutine(routine, { hour: this.#pickHour(), tasks: [lampTask(lamps)] });
  }

  /** Switches a routine on or off. */
  #switchRoutine(): void {
    const routine = this.#pickRoutine();
    if (routine?.isEnabled) switchOffRoutine(routine);
    else if (routine) createRoutine({ ...routine, isEnabled: true }); // is sent to the lamps like a new one
  }

  #removeRoutine(): void {
    const routine = this.#pickRoutine();
    if (routine) removeRoutine(routine);
  }

  #routines(): Routine[] {
    return getRoutines(this.app.store.getState());
  }

  #pickRoutine(): Routine | undefined {
    return this.#pick(this.#routines());
  }

  #pickHour(): number {
    return Math.floor(24 * this.#random());
  }

  #pick<T>(list: readonly T[]): T {
    return list[Math.floor(this.#random() * list.length)]!;
  }
}
