import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isTime } from './changeTimes';
import { dispatch } from './store/storeAccess';
import { ageOf, MS_IN_A_MINUTE } from './time';

/*
 * Phones of one home write down for each other when something was changed, and when it ends. Their own clocks may be
 * off, by minutes or by hours. So they go by the cloud's, which each of its answers names. It names whole seconds:
 * nothing may hang on less.
 */

const SECOND_MS = 1000;

export interface HomeClock {
  /** By how much this phone's clock is ahead of the cloud's, as far as its answers tell. */
  ahead: number;
  /** When the cloud last said so, by this phone's clock. */
  heardAt: number;
}

declare module './store/storeAccess' {
  interface StoreState {
    homeClock: HomeClock;
  }
}

/** For the next start, which may have no cloud to ask. A logout leaves it: it is the phone's, not the account's. */
export const homeClockSlice = createSlice({
  name: 'homeClock',
  initialState: { ahead: 0, heardAt: 0 } as HomeClock,
  reducers: { noteHomeClock: (_, { payload }: PayloadAction<HomeClock>) => payload },
});

const unheard = homeClockSlice.getInitialState();

/** If it is earlier now than then, the clock was set back, and the difference says nothing any more. */
const unlessSetBack = (clock: HomeClock): HomeClock =>
  Date.now() < clock.heardAt - SECOND_MS ? unheard : clock;

// Reducers ask for the time, too, so it doesn't come from the store.
let known = unheard;
let stored = unheard;

/** Goes on with what the last run of the app has learned. */
export function recallHomeClock(clock: HomeClock): HomeClock {
  known = stored = unlessSetBack(clock);
  return known;
}

let latest = 0;

/** By the home's clock, what this phone has noted by its own; now, unless given. */
export function homeTime(time?: number): number {
  known = unlessSetBack(known);
  if (time !== undefined) return time - known.ahead;
  const now = Date.now() - known.ahead;
  // What is learned with each answer doesn't turn it back by a moment: what was over would go on.
  if (now > latest || now < latest - SECOND_MS) latest = now;
  return latest;
}

/** From an answer, which names the second in which it was written: some time between question and answer. */
export function learnHomeTime(date: string | undefined, askedAt: number): void {
  const second = Date.parse(date ?? '');
  const heardAt = Date.now();
  if (!isTime(second) || heardAt < askedAt) return;
  const [least, most] = [askedAt - second - SECOND_MS, heardAt - second];
  const ahead = Math.min(Math.max(known.ahead, least), most);
  known = { ahead, heardAt };
  // While the clock is wrong, `heardAt` is kept young: by an old one, the next start would hardly ever notice that the
  // clock was set back meanwhile.
  const isOld = Math.abs(ahead) > SECOND_MS && ageOf(stored.heardAt) > MS_IN_A_MINUTE;
  if (!isOld && Math.abs(ahead - stored.ahead) <= SECOND_MS) return;
  stored = known;
  dispatch(homeClockSlice.actions.noteHomeClock(known));
}
