import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { ageOf, MAX_RETRY_DELAY, MS_IN_A_MINUTE } from '#/core/time';

/**
 * How long the cloud must keep giving a doubtful answer before the answer is accepted. This is longer for effects,
 * because accepting the answer deletes all effects that are missing from it.
 */
const confirmationTimes = { settings: MS_IN_A_MINUTE / 2, effects: 2 * MS_IN_A_MINUTE };

interface Doubt {
  accountToken: string;
  /** When the cloud first gave the doubtful answer. */
  since: number;
  /** When the cloud last gave the doubtful answer. */
  last: number;
}
const doubts = new Map<string, Doubt>();

/**
 * Throws if the cloud's answer is doubtful, so that the lists are read again. If the cloud keeps giving the same answer
 * for long enough, the answer is accepted.
 */
export function failUntilConfirmed(what: keyof typeof confirmationTimes, isDoubtful: boolean): void {
  const former = doubts.get(what);
  if (!isDoubtful) return void doubts.delete(what);
  const accountToken = getAccountToken(getState());
  const last = Date.now();
  // A long gap between two doubtful answers restarts the confirmation time. The phone may have been asleep, without
  // reading the cloud.
  const goesOn = (one: Doubt) =>
    ageOf(one.last) < 2 * MAX_RETRY_DELAY || ageOf(one.since, one.last) >= confirmationTimes[what];
  const since = former?.accountToken === accountToken && goesOn(former) ? former.since : last;
  doubts.set(what, { accountToken, since, last });
  if (ageOf(since) < confirmationTimes[what])
    throw new Error(`The cloud's response lacks some of the ${what}`);
}
