import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { ageOf, FIRST_PAUSE, getNextPause } from '#/core/time';
import { connectionTimes } from '../../connectionTimes';
import { isRefusedLogin, noteRefusedLogin } from '../api/refusedLogin';
import { type Claim, getLookAge, getReadLag } from './claims';
import type { KeptName } from './homeLists';
import { claimsOf, getSettingsSync } from './settingsSyncSlice';

/*
 * How a change gets from a finger to the other phones.
 *
 * Several phones keep one home, and the cloud knows no versions: whoever saves puts whole lists in the place of
 * the others'. So there is one rule. Nobody writes a shared list, tells it to others or takes anything off a
 * device by it, unless he has just read it: by a request that began after the wish to act.
 *
 * 1. The user changes something. The store has it at once, and this phone stands up for it (`noteOwnChanges.ts`).
 * 2. An exchange reads the lists in the cloud and joins them with what the user has done (`joinRecords.ts`).
 * 3. It tells the joined lists to the other phones, which show them at once, and saves them in the cloud.
 * 4. Another phone may have read before that and save after it. So the cloud is read again when everything that
 *    was on its way has arrived: what it still holds is safe, and the rest is saved once more.
 *
 * What another phone tells is news for the screen and nothing more: it may be old, or come twice. The read that
 * follows it shows what holds. `sharedLists.ts` says how the home, the automations and the effects are read,
 * told and saved.
 */

/** Lists that are read in one go. */
export interface SharedLists<Answer> {
  names: readonly KeptName[];
  ask(token: string): Promise<Answer>;
  /** Lays the cloud's answer into the store, joined with what the user has done. */
  take(answer: Answer, askedAt: number): void;
  noteFailure?(): void;
  /** Tells and saves what the user has changed and the cloud lacks; the tag names the action that caused it. */
  save(token: string, tag: string | undefined): Promise<void>;
  isSaved(): boolean;
}

/** Timers may run out a moment early. */
const MARGIN_MS = 20;

export class Exchange<Answer> {
  #lists: SharedLists<Answer>;
  #lastTurn: Promise<unknown> = Promise.resolve();
  /** The one that has yet to begin: whoever asks meanwhile shares it. */
  #next: Promise<boolean> | undefined;
  #tag: string | undefined;
  #waiting: (() => void)[] = [];
  /** Those of them whose read has succeeded. */
  #served: (() => void)[] = [];
  #newsAt: number | undefined;
  #readAt = 0;
  /** After a failure, until the next try. */
  #pause = 0;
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
      await this.#read(token);
      return this.#save(token);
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

  /** For what counts only once the cloud has it: `change` finds the lists in the store as they are. */
  change<T>(change: (token: string) => Promise<T>, ask?: SharedLists<Answer>['ask']): Promise<T> {
    return this.#inTurn(async (token) => {
      await this.#read(token, ask);
      return change(token);
    });
  }

  /** Somebody else may have changed something. By then the cloud's answers tell of it. */
  expectNews(): void {
    this.#newsAt = Date.now();
    this.#plan();
  }

  /** One after the other, so that no answer is older than what the store has learned since. */
  #inTurn<T>(task: (token: string) => Promise<T>): Promise<T> {
    const turn = this.#lastTurn.then(() => task(getAccountToken(getState())));
    this.#lastTurn = turn
      .catch(() => {})
      .then(() => {
        for (const resolve of this.#served.splice(0)) resolve();
        this.#plan();
      });
    return turn;
  }

  async #read(token: string, ask = this.#lists.ask): Promise<void> {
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
      if (this.#newsAt !== undefined && ageOf(this.#newsAt, askedAt) >= getReadLag())
        this.#newsAt = undefined;
      this.#readAt = askedAt;
      this.#pause = 0;
      this.#served.push(...waiting);
    } catch (error) {
      this.#waiting.unshift(...waiting);
      if (getAccountToken(getState()) === token) this.#lists.noteFailure?.();
      this.#noteFailure(token, error);
      throw error;
    }
  }

  async #save(token: string): Promise<boolean> {
    const tag = this.#tag;
    this.#tag = undefined;
    if (this.#lists.isSaved()) return true;
    const claims = claimsOf(getSettingsSync(getState()), this.#lists.names);
    if (claims.some(isResting) && claims.every((claim) => claim.takenAt !== undefined || isResting(claim)))
      return false;
    try {
      await this.#lists.save(token, tag);
    } catch (error) {
      this.#noteFailure(token, error);
      warnS('syncDataSaga', 'to sync data to cloud', describeFailure(error).message);
    }
    return this.#lists.isSaved();
  }

  #noteFailure(token: string, error: unknown): void {
    this.#pause = this.#pause === 0 ? FIRST_PAUSE : getNextPause(this.#pause);
    if (getAccountToken(getState()) === token) noteRefusedLogin(token, error);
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
    const news = this.#newsAt === undefined ? [] : [getReadLag() - ageOf(this.#newsAt)];
    const claims = claimsOf(getSettingsSync(getState()), this.#lists.names);
    return [...news, ...claims.map((claim) => untilDue(claim, this.#readAt))];
  }
}

/**
 * A list that was written in ignorance has undone it more than once. The next one may come from a cloud that
 * answers late: until it must know better, two phones would only undo each other's changes in turns.
 */
const isResting = ({ takenAt, repeats = 0, lostAt }: Claim): boolean =>
  takenAt === undefined && repeats > 1 && lostAt !== undefined && ageOf(lostAt) < getReadLag();

/** Until something is to be saved, or the cloud tells whether it still holds what it has taken. */
function untilDue(claim: Claim, readAt: number): number {
  const { takenAt, repeats = 0 } = claim;
  if (takenAt !== undefined)
    return Math.max(FIRST_PAUSE - ageOf(readAt), getLookAge() + MARGIN_MS - ageOf(takenAt));
  if (isResting(claim)) return getReadLag() - ageOf(claim.lostAt!);
  if (repeats > 0) return connectionTimes.gathering;
  return connectionTimes.uploadRest;
}
