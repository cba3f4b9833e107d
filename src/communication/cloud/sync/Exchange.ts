import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { ageOf, getNextPause } from '#/core/time';
import { connectionTimes } from '../../connectionTimes';
import { noteTrouble } from '../api/errorPolicy';
import { isRefusedLogin, noteRefusedCall, noteRefusedLogin } from '../api/refusedLogin';
import { getLookAge, getReadLag } from './readLag';

/*
 * How a change gets from a finger to the other phones.
 *
 * Several phones keep one home, and whoever saves puts whole lists in the place of the others'. So each change carries
 * its time, and the later one holds, whoever tells it, however late and however often (`changeTimes.ts`). And nobody
 * writes a shared list, tells it to others or takes anything off a device by it, unless he has just read it: by a
 * request that began after the wish to act.
 *
 * 1. The user changes something. The store has it at once, and notes when that was (`noteOwnChanges.ts`).
 * 2. An exchange reads the lists in the cloud with their times, and takes what was changed later (`joinRecords.ts`).
 * 3. It tells the joined lists to the other phones, which show them at once, and saves them in the cloud.
 * 4. Another phone may have read before that and save after it. So the cloud is read again when everything that
 *    was on its way has arrived, and whoever finds that it lacks something later saves that again, also what others
 *    have changed: their phones may sleep by now.
 *
 * `sharedLists.ts` says how the home, the automations and the effects are read, told and saved.
 */

/** Lists that are read in one go. */
interface SharedLists<Answer> {
  ask(token: string): Promise<Answer>;
  /** Lays the cloud's answer into the store, joined with what the user has done. */
  take(answer: Answer, askedAt: number): void;
  noteFailure?(): void;
  /** Tells and saves what the cloud lacks; the tag names the action that caused it. */
  save(token: string, tag: string | undefined): Promise<void>;
  isSaved(): boolean;
  /** When the user has made the latest change that the cloud lacks. */
  getLatest(): number;
}

/** Timers may run out a moment early. */
const MARGIN_MS = 20;

export class Exchange<Answer> {
  #lists: SharedLists<Answer>;
  #lastTurn: Promise<unknown> = Promise.resolve();
  /** How many have yet to end. */
  #turns = 0;
  /** The one that has yet to begin: whoever asks meanwhile shares it. */
  #next: Promise<boolean> | undefined;
  #tag: string | undefined;
  #waiting: (() => void)[] = [];
  /** The first and the last of which the cloud may not have told yet. */
  #news: { first: number; last: number } | undefined;
  /** When the cloud has last taken something, until it was read for long enough after that. */
  #savedAt = 0;
  /** After a failure, until the next try. */
  #pause = 0;
  /** The same for what the cloud refuses to take, since when, and up to which change. */
  #savePause = 0;
  #refusedAt = 0;
  #refused = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(lists: SharedLists<Answer>) {
    this.#lists = lists;
  }

  /** Reads, tells and saves. Fails if the cloud can't be read, and answers whether it has all changes. */
  run(tag?: string): Promise<boolean> {
    this.#tag = tag ?? this.#tag;
    this.#next ??= this.#inTurn(async (token) => {
      this.#next = undefined;
      if (!token || isRefusedLogin(token)) throw new Error('Nobody is logged in');
      const serve = await this.#read(token);
      const saved = this.#save(token);
      serve();
      return saved;
    });
    return this.#next;
  }

  /** Completes after a read that began after the call. While the cloud is away, that may take long. */
  untilRead(): Promise<void> {
    return new Promise((resolve) => {
      this.#waiting.push(resolve);
      if (this.#pause === 0) this.#runInBackground();
    });
  }

  /** Saves what the user has changed, if the cloud does not have it already. */
  async save(tag?: string): Promise<void> {
    if (!this.#lists.isSaved()) await this.run(tag);
  }

  /** Fails if the cloud can't be read. */
  read(): Promise<void> {
    return this.#inTurn(async (token) => (await this.#read(token))());
  }

  /** For what counts only once the cloud has it: `change` finds the lists in the store as they are. */
  change<T>(change: (token: string) => Promise<T>, ask?: SharedLists<Answer>['ask']): Promise<T> {
    return this.#inTurn(async (token) => {
      const serve = await this.#read(token, ask).catch((error) => {
        noteRefusedCall(token, error);
        throw error;
      });
      const changed = change(token);
      serve();
      // Without an answer it may have arrived all the same.
      return changed.finally(() => {
        this.#savedAt = Date.now();
      });
    });
  }

  /** Somebody else may have changed something. In some seconds the cloud's answers tell of it. */
  expectNews(): void {
    const now = Date.now();
    this.#news = { first: this.#news?.first ?? now, last: now };
    this.#plan();
  }

  /** Nothing is left to be read or saved, and nobody is at it. */
  isQuiet(): boolean {
    return this.#turns === 0 && this.#pause === 0 && this.#waits().length === 0;
  }

  /** One after the other, so that no answer is older than what the store has learned since. */
  #inTurn<T>(task: (token: string) => Promise<T>): Promise<T> {
    this.#turns++;
    const turn = this.#lastTurn.then(() => task(getAccountToken(getState())));
    this.#lastTurn = turn
      .catch(() => {})
      .then(() => {
        this.#turns--;
        this.#plan();
      });
    return turn;
  }

  /** Answers how to let those go on who have waited for it: once what is to be saved is on its way. */
  async #read(token: string, ask = this.#lists.ask): Promise<() => void> {
    const waiting = this.#waiting.splice(0);
    try {
      let askedAt: number;
      let answer: Answer;
      do {
        askedAt = Date.now();
        answer = await ask(token);
        if (getAccountToken(getState()) !== token) throw new Error('The user has left');
        // Heard on waking, an answer tells how things were before the phone fell asleep.
      } while (ageOf(askedAt) > connectionTimes.cloudRequest);
      this.#lists.take(answer, askedAt);
      this.#noteRead(askedAt);
      // Whoever came meanwhile has counted on the next try, if the one before had failed.
      if (this.#waiting.length > 0) this.#runInBackground();
      return () => {
        for (const resolve of waiting) resolve();
      };
    } catch (error) {
      this.#waiting.unshift(...waiting);
      this.#pause = getNextPause(this.#pause);
      if (getAccountToken(getState()) === token) this.#lists.noteFailure?.();
      noteFailure(token, error);
      throw error;
    }
  }

  #noteRead(askedAt: number): void {
    this.#pause = 0;
    if (ageOf(this.#savedAt, askedAt) >= getLookAge()) this.#savedAt = 0;
    if (!this.#news) return;
    // It may have come while the answer was on its way. And the clock may have been set back since.
    const last = Math.min(this.#news.last, Date.now());
    this.#news = askedAt - last < getReadLag() ? { first: last, last } : undefined;
  }

  /** What the user has just changed is tried at once, whatever was refused before. */
  async #save(token: string): Promise<boolean> {
    const tag = this.#tag;
    this.#tag = undefined;
    if (this.#lists.isSaved()) return true;
    const latest = this.#lists.getLatest();
    if (latest <= this.#refused && ageOf(this.#refusedAt) < this.#savePause) return false;
    try {
      await this.#lists.save(token, tag);
      this.#savedAt = Date.now();
      this.#savePause = 0;
    } catch (error) {
      this.#refusedAt = Date.now();
      this.#refused = latest;
      this.#savePause = getNextPause(this.#savePause);
      noteFailure(token, error);
      warnS('syncDataSaga', 'to sync data to cloud', describeFailure(error).message);
    }
    return this.#lists.isSaved();
  }

  #runInBackground(): void {
    const token = getAccountToken(getState());
    if (token && !isRefusedLogin(token)) this.run().catch(() => {}); // it is tried again
  }

  /** The next exchange that nobody asks for. A quiet app has none. */
  #plan(): void {
    clearTimeout(this.#timer);
    const wait = this.#pause || Math.min(...this.#waits());
    if (Number.isFinite(wait)) this.#timer = setTimeout(() => this.#runInBackground(), Math.max(0, wait));
  }

  #waits(): number[] {
    const waits = this.#news ? [getReadLag() - ageOf(this.#news.first)] : [];
    if (!this.#lists.isSaved())
      waits.push(Math.max(connectionTimes.uploadRest, this.#savePause - ageOf(this.#refusedAt)));
    if (this.#savedAt > 0) waits.push(getLookAge() + MARGIN_MS - ageOf(this.#savedAt));
    return waits;
  }
}

/** Nobody has asked for it, but the user is to know that the cloud is away, or has ended the login. */
function noteFailure(token: string, error: unknown): void {
  noteTrouble(error);
  if (getAccountToken(getState()) === token) noteRefusedLogin(token, error);
}
