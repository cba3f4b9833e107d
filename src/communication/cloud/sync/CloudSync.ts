import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { ageOf, getNextRetryDelay } from '#/core/time';
import { connectionTimeouts } from '../../connectionTimeouts';
import { handleBackgroundFailure } from '../api/errorPolicy';
import { isRefusedLogin, noteRefusedCall, noteRefusedLogin } from '../api/refusedLogin';
import { getReadLag, getSettlingTime } from './readLag';

/*
 * How a change gets to the other phones.
 *
 * Several phones share one home, and each save replaces whole lists. So each change carries its time, and the later one
 * wins, no matter who sends it, how late or how often (`changeTimes.ts`). Before a phone saves a shared list, sends it
 * to others, or removes anything from a device because of it, the phone reads the list again. An answer to an earlier
 * request doesn't count.
 *
 * 1. The user changes something. The store contains the change at once, and records its time (`noteOwnChanges.ts`).
 * 2. A sync reads the lists in the cloud with their times, and merges what was changed later (`mergeRecords.ts`).
 * 3. The sync sends the merged lists to the other phones, which show them at once, and saves them in the cloud.
 * 4. Another phone may have read the cloud before this save, and may save its own lists after it. That undoes the
 *    change in the cloud. So the cloud is read again when everything in flight has arrived. A phone that finds a later
 *    change missing saves it again, even if it was made on another phone, which may be asleep by now.
 *
 * `sharedLists.ts` defines how the home, the automations and the effects are read, sent and saved.
 */

/** Lists that are read in one request. */
interface SharedLists<Answer> {
  ask(token: string): Promise<Answer>;
  /** Merges the cloud's answer with the user's own changes, and puts the result into the store. */
  apply(answer: Answer, requestedAt: number): void;
  noteFailure?(): void;
  /** Saves all changes in the cloud, and sends them to the other phones. The tag names the action that caused this. */
  save(token: string, tag: string | undefined): Promise<void>;
  isSaved(): boolean;
  /** Returns the time of the user's latest unsaved change. */
  getLatest(): number;
}

/** Added to waiting times, because timers may fire a moment too early. */
const MARGIN_MS = 20;

export class CloudSync<Answer> {
  #lists: SharedLists<Answer>;
  #lastTurn: Promise<unknown> = Promise.resolve();
  /** The number of tasks that haven't ended yet. */
  #turns = 0;
  /** The sync that is waiting to begin. All further calls of `run` share it. */
  #next: Promise<boolean> | undefined;
  #tag: string | undefined;
  #waiting: (() => void)[] = [];
  /** When the first and the last of the reported changes arrived that may still be missing from the cloud's answers. */
  #reportedChanges: { first: number; last: number } | undefined;
  /**
   * When something was last saved in the cloud. After `getSettlingTime()`, the cloud is read again, to check whether
   * another phone has overwritten the saved data. Then this is reset to 0.
   */
  #savedAt = 0;
  /** How long to wait after a failed read, or 0 if the last one succeeded. */
  #pause = 0;
  #savePause = 0;
  #saveFailedAt = 0;
  /** The time of the latest change that the failed save contained. */
  #failedChange = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(lists: SharedLists<Answer>) {
    this.#lists = lists;
  }

  /**
   * Reads the lists, merges them, sends them to the other phones and saves them. Rejects if the cloud can't be read.
   * Resolves to whether the cloud has all changes.
   */
  run(tag?: string): Promise<boolean> {
    this.#tag = tag ?? this.#tag;
    this.#next ??= this.#inTurn(async (token) => {
      this.#next = undefined;
      if (!token || isRefusedLogin(token)) throw new Error('Nobody is logged in');
      const resolveWaiting = await this.#read(token);
      const saved = this.#save(token);
      resolveWaiting();
      return saved;
    });
    return this.#next;
  }

  /** Resolves after the next successful read. One that has already begun doesn't count. */
  untilRead(): Promise<void> {
    return new Promise((resolve) => {
      this.#waiting.push(resolve);
      if (this.#pause === 0) this.#runInBackground();
    });
  }

  async save(tag?: string): Promise<void> {
    if (!this.#lists.isSaved()) await this.run(tag);
  }

  /** Reads the lists without saving anything. Rejects if the cloud can't be read. */
  read(): Promise<void> {
    return this.#inTurn(async (token) => (await this.#read(token))());
  }

  /**
   * Runs a change that only takes effect once the cloud has accepted it. The lists are read first, so that `change`
   * finds the latest versions in the store.
   */
  change<T>(change: (token: string) => Promise<T>, ask?: SharedLists<Answer>['ask']): Promise<T> {
    return this.#inTurn(async (token) => {
      const resolveWaiting = await this.#read(token, ask).catch((error) => {
        noteRefusedCall(token, error);
        throw error;
      });
      const changed = change(token);
      resolveWaiting();
      // Even without an answer, the change may have arrived.
      return changed.finally(() => {
        this.#savedAt = Date.now();
      });
    });
  }

  /**
   * Call this if another phone may have changed something. The cloud is read a few seconds later, because its answers
   * may not show the change until then.
   */
  expectChanges(): void {
    const now = Date.now();
    this.#reportedChanges = { first: this.#reportedChanges?.first ?? now, last: now };
    this.#scheduleNext();
  }

  /** Whether there is nothing left to read or save, and no sync is running. */
  isQuiet(): boolean {
    return this.#turns === 0 && this.#pause === 0 && this.#getDelays().length === 0;
  }

  /** Runs the tasks one after the other, so that an outdated answer can't overwrite newer data in the store. */
  #inTurn<T>(task: (token: string) => Promise<T>): Promise<T> {
    this.#turns++;
    const turn = this.#lastTurn.then(() => task(getAccountToken(getState())));
    this.#lastTurn = turn
      .catch(() => {})
      .then(() => {
        this.#turns--;
        this.#scheduleNext();
      });
    return turn;
  }

  /**
   * Returns a function that resolves the pending calls of `untilRead`. Call that function once the save has started.
   */
  async #read(token: string, ask = this.#lists.ask): Promise<() => void> {
    const waiting = this.#waiting.splice(0);
    try {
      let requestedAt: number;
      let answer: Answer;
      do {
        requestedAt = Date.now();
        answer = await ask(token);
        if (getAccountToken(getState()) !== token) throw new Error('The user has logged out');
        // An answer that arrives after the phone has slept is outdated.
      } while (ageOf(requestedAt) > connectionTimeouts.cloudRequest);
      this.#lists.apply(answer, requestedAt);
      this.#noteRead(requestedAt);
      // Calls of `untilRead` during this read need another read. They don't start it themselves after a failed one.
      if (this.#waiting.length > 0) this.#runInBackground();
      return () => {
        for (const resolve of waiting) resolve();
      };
    } catch (error) {
      this.#waiting.unshift(...waiting);
      this.#pause = getNextRetryDelay(this.#pause);
      if (getAccountToken(getState()) === token) this.#lists.noteFailure?.();
      noteFailure(token, error);
      throw error;
    }
  }

  #noteRead(requestedAt: number): void {
    this.#pause = 0;
    if (ageOf(this.#savedAt, requestedAt) >= getSettlingTime()) this.#savedAt = 0;
    if (!this.#reportedChanges) return;
    // If the phone's clock was set back, the time of the last report may be in the future. Without `Math.min`, the
    // cloud would be read nonstop until then. The current time is the limit, because changes may have been reported
    // during the request.
    const last = Math.min(this.#reportedChanges.last, Date.now());
    this.#reportedChanges = requestedAt - last < getReadLag() ? { first: last, last } : undefined;
  }

  /** After a failed save, does nothing for a while, unless the user has changed something since. */
  async #save(token: string): Promise<boolean> {
    const tag = this.#tag;
    this.#tag = undefined;
    if (this.#lists.isSaved()) return true;
    const latest = this.#lists.getLatest();
    if (latest <= this.#failedChange && ageOf(this.#saveFailedAt) < this.#savePause) return false;
    try {
      await this.#lists.save(token, tag);
      this.#savedAt = Date.now();
      this.#savePause = 0;
    } catch (error) {
      this.#saveFailedAt = Date.now();
      this.#failedChange = latest;
      this.#savePause = getNextRetryDelay(this.#savePause);
      noteFailure(token, error);
      warnS('syncDataSaga', 'to sync data to cloud', describeFailure(error).message);
    }
    return this.#lists.isSaved();
  }

  #runInBackground(): void {
    const token = getAccountToken(getState());
    if (token && !isRefusedLogin(token)) this.run().catch(() => {}); // it is retried later
  }

  #scheduleNext(): void {
    clearTimeout(this.#timer);
    const wait = this.#pause || Math.min(...this.#getDelays());
    if (Number.isFinite(wait)) this.#timer = setTimeout(() => this.#runInBackground(), Math.max(0, wait));
  }

  #getDelays(): number[] {
    const waits = this.#reportedChanges ? [getReadLag() - ageOf(this.#reportedChanges.first)] : [];
    if (!this.#lists.isSaved())
      waits.push(Math.max(connectionTimeouts.uploadRest, this.#savePause - ageOf(this.#saveFailedAt)));
    if (this.#savedAt > 0) waits.push(getSettlingTime() + MARGIN_MS - ageOf(this.#savedAt));
    return waits;
  }
}

/** Syncs run in the background, but the user has to know if the cloud is down or has ended the login. */
function noteFailure(token: string, error: unknown): void {
  handleBackgroundFailure(error);
  if (getAccountToken(getState()) === token) noteRefusedLogin(token, error);
}
