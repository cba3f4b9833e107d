import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { ageOf, LONGEST_PAUSE, MS_IN_A_MINUTE } from '#/core/time';

/** So long the cloud has to stand by a doubtful answer. Of the effects, what it lacks is lost then. */
const patience = { settings: MS_IN_A_MINUTE / 2, effects: 2 * MS_IN_A_MINUTE };

interface Doubt {
  /** Whose cloud has answered so, since when, and when it did so last. */
  accountToken: string;
  since: number;
  last: number;
}
const doubts = new Map<string, Doubt>();

/** Has an answer count as a failed read, so that the cloud is asked again, until it has stood by it. */
export function doubt(what: keyof typeof patience, isDoubtful: boolean): void {
  const former = doubts.get(what);
  if (!isDoubtful) return void doubts.delete(what);
  const accountToken = getAccountToken(getState());
  const last = Date.now();
  // While the phone was asleep, the cloud has said nothing.
  const goesOn = (one: Doubt) =>
    ageOf(one.last) < 2 * LONGEST_PAUSE || ageOf(one.since, one.last) >= patience[what];
  const since = former?.accountToken === accountToken && goesOn(former) ? former.since : last;
  doubts.set(what, { accountToken, since, last });
  if (ageOf(since) < patience[what]) throw new Error(`The cloud answered without a part of the ${what}`);
}
