import { expect } from 'vitest';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import type { Timer } from '#/devices/schedules/timersSlice';
import type { TestDevice } from '../../testing/openTestHome';
import { createTeaTimer, teaTimerCommands } from '../../testing/schedules';
import { scheduleConflictSagas } from '../scheduleConflictSagas';
import { AppStage } from './AppStage';
import { formatEnd, parseEnd } from './endOfTimer';
import { storeInApp } from './runningTimers';

interface Run {
  lamps: string[];
  /** When the timer ends, such as "12:05". */
  until: string;
}

/** A home in which two phones give their timers the same number: this phone's tea timer, and another phone's egg timer. */
export class SameNumberHome extends AppStage {
  readonly #lamps = new Map<string, TestDevice>();
  #tea: Timer | undefined;
  #eggs: Timer | undefined;

  constructor() {
    super();
    this.app.store.runSaga(scheduleConflictSagas);
  }

  /** Returns the names and ends of all timers on a lamp, such as "tea until 12:05". */
  timersOn(name: string): string[] {
    const lamp = this.#lamps.get(name)!;
    return lamp.slots.stored.map(({ id, commands, due }) => {
      const seconds = Number.parseInt(commands.slice('R '.length), 10);
      expect(commands).toBe(teaTimerCommands(seconds));
      if (id === this.#tea?.id) return `tea until ${formatEnd(due!)}`;
      expect(id).toBe(this.#eggs?.id);
      return `eggs until ${formatEnd(due!)}`;
    });
  }

  /** Starts timer 1 on its lamps. */
  otherPhoneStartsEggs(run: Run): void {
    this.#eggs = this.#start(run);
  }

  /** Also starts a timer 1, because this phone doesn't know the other one yet. */
  userStartsTea(run: Run): void {
    this.#tea = this.#start(run);
  }

  /** The app learns that number 1 belongs to another phone's timer. Its own timer becomes timer 2. */
  appRenumbersTea(): void {
    this.#tea = { ...this.#tea!, id: 2 };
    storeInApp(this.#tea, ...(this.#eggs ? [this.#eggs] : []));
    this.app.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 1, to: 2 }));
  }

  userStopsTea(): void {
    storeInApp({ ...this.#tea!, runningUntil: 0, savedDevices: [] });
  }

  #start({ lamps, until }: Run): Timer {
    const runningUntil = parseEnd(until);
    const commands = teaTimerCommands((runningUntil - Date.now()) / 1000);
    for (const name of lamps) {
      const lamp = this.#lamps.get(name) ?? this.app.addDevice(name);
      this.#lamps.set(name, lamp);
      lamp.fillSlot(1, commands);
    }
    return createTeaTimer(lamps, { id: 1, runningUntil, savedDevices: lamps });
  }
}
