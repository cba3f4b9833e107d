import { expect } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { getSettingsSync, settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import type { Timer } from '#/devices/schedules/timersSlice';
import { createTeaTimer, teaTimerCommands } from '../../testing/schedules';
import { scheduleConflictSagas } from '../scheduleConflictSagas';
import { queueCheck } from '../slotQueue';
import { applyDerivedChange, timerCommands } from '../timerCommands';
import { AppStage } from './AppStage';
import { letCloudReturn } from './cloudOfTest';
import { formatEnd, parseEnd } from './endOfTimer';
import { noteUnsavedChange } from './noteUnsavedChange';
import { changedByOtherPhone, RUN, removedByOtherPhone, storeInApp } from './runningTimers';

type LampName = 'hall' | 'attic';

interface Run {
  lamps: LampName[];
  /** When the timer ends, such as "12:05". */
  until: string;
}

/** The timer while it isn't running. Lamps store it in slot 5. */
const stoppedTimer = createTeaTimer(['hall', 'attic']);

/** Two phones and a cloud with the same timer. One of the phones has the app that is tested. */
export class TimerHome extends AppStage {
  readonly #lamps = { hall: this.app.addDevice('hall'), attic: this.app.addDevice('attic') };
  #timerInApp = stoppedTimer;
  #timerInCloud = stoppedTimer;
  /** What the other phone reports after it has started the timer. */
  #startByOther = {};
  /** How many seconds the other phone's clock is ahead. */
  #secondsFast = 0;

  constructor() {
    super();
    this.app.store.runSaga(scheduleConflictSagas);
    this.#storeInApp(stoppedTimer);
  }

  /** Returns "none", or the end of the timer on a lamp, such as "until 12:05". */
  timerOn(lamp: LampName): string {
    const { slots, stored } = this.#lamps[lamp];
    const [slot] = slots.stored;
    if (!slot) return 'none';
    const seconds = Number.parseInt(slot.commands.slice('R '.length), 10);
    expect(stored).toEqual({ 5: teaTimerCommands(seconds) });
    return `until ${formatEnd(slot.due!)}`;
  }

  hasSwitchedOn(lamp: LampName): boolean {
    return this.#lamps[lamp].executed.includes('s 1');
  }

  /** From now on, the lamp ignores all commands. */
  lampFreezes(lamp: LampName): void {
    this.#lamps[lamp].ignore();
  }

  lampGoesOutOfReach(lamp: LampName): void {
    this.app.connect(this.#lamps[lamp], { status: 'offline' });
  }

  /** The lamp has time to answer, but nothing is retried yet. */
  async lampComesBack(lamp: LampName): Promise<void> {
    this.app.connect(this.#lamps[lamp]);
    await this.app.untilAnswered();
  }

  /** Creates the timer, and starts it at once. Neither the cloud nor the other phone knows the timer yet. */
  userStartsNewTimer(run: Run): void {
    this.#storeInApp(this.#startOnLamps(run));
    noteUnsavedChange('timers', 5, 'new');
  }

  /** Starts the timer in the app and on its lamps. The cloud doesn't have the start yet. */
  userStartsTimer(run: Run): void {
    this.#storeInApp(this.#startOnLamps(run));
    noteUnsavedChange('timers', 5, { part: RUN });
  }

  cloudSavesStart(): void {
    this.#timerInCloud = this.#timerInApp;
    const { latest } = getSettingsSync(this.app.store.getState());
    this.app.store.dispatch(settingsSyncActions.noteSaved({ names: ['timers'], latest }));
  }

  /** Changes the name in the app. The cloud doesn't get the new name. */
  userRenamesTimer(name: string): void {
    this.#storeInApp({ ...this.#timerInApp, name });
    noteUnsavedChange('timers', 5, { part: 'name' });
  }

  /** Begins to stop the timer, which takes until all its lamps have answered. */
  userStopsTimer(): void {
    timerCommands.deleteTimerFromDevice(this.#timerInApp).catch(() => {}); // a frozen lamp doesn't answer
  }

  clockOfOtherPhoneIsFast({ seconds }: { seconds: number }): void {
    this.#secondsFast = seconds;
  }

  /** Starts the timer on the lamps. The app doesn't know of that yet. */
  otherPhoneStartsTimer(run: Run): void {
    this.#timerInCloud = this.#startOnLamps(run);
    // One millisecond later than a stop at the same time.
    const secondsFromNow = this.#secondsFast + 0.001;
    this.#startByOther = changedByOtherPhone(this.#timerInCloud, { secondsFromNow });
  }

  otherPhoneSavesStartInCloud(): void {
    letCloudReturn(this.#startByOther);
  }

  /** Stops the timer on its lamps. The app doesn't know of that yet. */
  otherPhoneStopsTimer(): void {
    for (const lamp of Object.values(this.#lamps)) lamp.clearSlot(5);
  }

  /** Removes the timer from the home, and reports that to the app. The lamps aren't told. */
  otherPhoneRemovesTimer(): void {
    applyReceivedSettings(removedByOtherPhone(stoppedTimer));
  }

  /** Deletes a timer that it doesn't know from the lamps, and reports to the app that the home has no timers. */
  otherPhoneDeletesUnknownTimer(): void {
    for (const lamp of Object.values(this.#lamps)) lamp.clearSlot(5);
    applyReceivedSettings({ routines: [], timers: [] });
  }

  /**
   * The app finds a timer on a lamp that isn't running as far as the app knows, and deletes it. That doesn't take whole
   * seconds, but the app can only send whole seconds. So if the app then starts the timer again, the lamp ends it
   * slightly late.
   */
  async appDeletesUnknownTimerFrom(lamp: LampName): Promise<void> {
    queueCheck(lamp, 5);
    await this.seconds(10.4);
    expect(this.timerOn(lamp)).toBe('none');
  }

  /** The other phone reports that it has started the timer. */
  async appLearnsOfStart(): Promise<void> {
    this.otherPhoneSavesStartInCloud();
    applyReceivedSettings(this.#startByOther);
    this.#timerInApp = this.#timerInCloud;
    await this.app.pass(1); // The app sends its first commands. The lamps haven't answered yet.
  }

  /** The other phone has stopped the timer, and then started it again. So far, only the cloud has the new start. */
  appLearnsOnlyOfStop(): void {
    this.otherPhoneSavesStartInCloud();
    applyReceivedSettings(changedByOtherPhone(stoppedTimer));
  }

  /** The other phone reports that it has stopped the timer. */
  appLearnsOfStop(): void {
    const stop = changedByOtherPhone(stoppedTimer);
    letCloudReturn(stop);
    applyReceivedSettings(stop);
  }

  /** The app reads the cloud, and corrects the lamps. */
  async appReadsCloud(): Promise<void> {
    applyCloudSettings({ timers: [this.#timerInCloud] });
    await this.seconds(1);
  }

  /** Lets time pass until the timer is over in the app. */
  async untilTimerEndsInApp(): Promise<void> {
    await this.app.pass(this.#timerInApp.runningUntil! - Date.now());
    letCloudReturn({}); // The cloud no longer lists the timer as running.
    applyDerivedChange(5, { runningUntil: 0, savedDevices: [] });
  }

  override async close(): Promise<void> {
    // The app remembers that a timer is being stopped until it has given up on a frozen lamp.
    await this.app.pass(connectionTimeouts.command);
    await super.close();
  }

  #storeInApp(timer: Timer): void {
    this.#timerInApp = timer;
    storeInApp(timer);
  }

  /** Returns the running timer. */
  #startOnLamps({ lamps, until }: Run): Timer {
    const runningUntil = parseEnd(until);
    const seconds = (runningUntil - Date.now()) / 1000;
    for (const lamp of lamps) this.#lamps[lamp].fillSlot(5, teaTimerCommands(seconds));
    return { ...stoppedTimer, runningUntil, savedDevices: lamps };
  }
}
